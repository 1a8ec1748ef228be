#pragma once

#include "interpreter/sk_executable.h"
#include "scripting/script_place.h"

// For-each loops over what a place holds. A loop visits what was there when it came by, each once,
// so that a script can add to the music that it walks.

// Staves; or, bar by bar, the bars of all staves or their items of a type in the order of time.
std::unique_ptr<skExecutableIterator> IterateScore(const ScriptPlace& place, int type);
std::unique_ptr<skExecutableIterator> IterateStave(const ScriptPlace& place, int type);
std::unique_ptr<skExecutableIterator> IterateBar(const ScriptPlace& place, int type);
std::unique_ptr<skExecutableIterator> IterateNotes(const ScriptPlace& place);
// Staves and bars that have something selected, or the selected items.
std::unique_ptr<skExecutableIterator> IterateSelection(const ScriptPlace& place, int type);
