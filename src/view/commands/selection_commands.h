#pragma once

class ScoreView;

// Commands that change what is selected. Those that need a selection say so when there is none.
void SelectAll(ScoreView& view);
void SelectNone(ScoreView& view);
// All notes of a chord, then its bar; all texts of a style in their system.
void SelectMore(ScoreView& view);
void SelectSystemPassage(ScoreView& view); // the same passage on every stave

// True when something in the view's part is selected; when not, the user may take the whole score.
bool EnsureSelectionInPart(ScoreView& view);
