#pragma once

#include "core/text/text.h"
#include "score/parts/part_selection.h"

class Score;

// Gives the lyrics of a part the text styles of their verses, in scores where only their height
// tells the verses apart: system by system, those with two or three lines of lyrics. One step to
// undo. Adds to the report which bars changed; false: none.
bool ConvertLyricsStyles(Score& score, const PartSelection& part, String& report);
