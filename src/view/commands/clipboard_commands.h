#pragma once

class ScoreView;
struct FoundPlace;

// Copying, pasting and repeating what is selected.
void CopySelection(ScoreView& view);
void CutSelection(ScoreView& view);
// Over the selection: a longer passage is filled with copies.
void PasteAtSelection(ScoreView& view);
// Where the user clicked.
void PasteAt(ScoreView& view, const FoundPlace& place);
void CopySelectionTo(ScoreView& view, const FoundPlace& place);
// Once more, right after itself.
void RepeatSelection(ScoreView& view);
