#pragma once

class ScoreView;

// Bars, breaks, multirests, and the staves that are shown. Commands for a passage say so when none
// is selected.
void LockLayout(ScoreView& view);
void UnlockLayout(ScoreView& view);
void KeepBarsTogether(ScoreView& view);
void MakeIntoSystem(ScoreView& view);
void MakeIntoPage(ScoreView& view);
void ToggleSystemBreak(ScoreView& view);
void TogglePageBreak(ScoreView& view);
bool IsBarlineSelected(const ScoreView& view); // alone
void SplitSystem(ScoreView& view);

void ToggleMultirests(ScoreView& view); // whether empty bars are joined at all
void SplitMultirest(ScoreView& view);
bool IsMultirestSplit(const ScoreView& view); // at the selected barline
void ResetNoteSpacing(ScoreView& view);

void HideEmptyStaves(ScoreView& view);
void ResetSpaceAboveStaves(ScoreView& view);
void ResetSpaceBelowStaves(ScoreView& view);
