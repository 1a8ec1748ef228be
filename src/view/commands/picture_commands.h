#pragma once

class ScoreView;

// The user draws a rectangle on the page next; the last one shows again.
void StartGraphicSelection(ScoreView& view);
// Whether there is a rectangle to copy, rather than music.
bool HasGraphicSelection(ScoreView& view);
// What is in the rectangle, as it prints on white paper, for other programs.
void CopyGraphicSelection(ScoreView& view);
