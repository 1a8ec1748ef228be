#pragma once

#include "core/text/text.h"

#include <vector>

class MusicOptions;
class Note;
class ScoreView;
class StaveState;

// Writes the name of the chord that the selected notes sound over them.
void NameSelectedChord(ScoreView& view);
// As its symbol is written there in the full score. Empty: no chord has these notes.
String GetChordSymbol(const std::vector<Note>& notes, const StaveState& state,
                      const MusicOptions& rules);
