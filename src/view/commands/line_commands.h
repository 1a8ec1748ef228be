#pragma once

class ScoreView;
class StyleId;

// A line in one style of the score: at the selection, or with the next click. Slurs and hairpins go
// to the selected note at once, and their end can be taken on by ExtendLine.
void CreateLine(ScoreView& view, const StyleId& style);

// The same for a line that has no place of its own at a note. What a click has just created is no
// place that the user chose: whoever writes with the mouse draws the line with it, too.
void UseLineTool(ScoreView& view, const StyleId& style);

// The selected end of a line goes on to the next note of its voice, or back to the one before.
// False when nothing of that kind is selected.
bool ExtendLine(ScoreView& view, bool forwards);

// Back to the note before. Of a line that is selected as a whole, the end.
void ShortenLine(ScoreView& view);

// Beside the point of a slur that is selected.
void AddSlurArc(ScoreView& view);
