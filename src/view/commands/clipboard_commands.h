#pragma once

class Page;
class ScoreView;

// Copying, pasting and repeating what is selected.
void CopySelection(ScoreView& view);
void CutSelection(ScoreView& view);
// Over the selection: a longer passage is filled with copies.
void PasteAtSelection(ScoreView& view);
// Where the user clicked on a page.
void PasteAt(ScoreView& view, const Page& page, int x, int y);
void CopySelectionTo(ScoreView& view, const Page& page, int x, int y);
// Once more, right after itself.
void RepeatSelection(ScoreView& view);
