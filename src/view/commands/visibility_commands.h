#pragma once

class ScoreView;
enum class ItemVisibility : int;

// Whether everything that is selected is hidden in the view's part.
bool IsSelectionHidden(const ScoreView& view);
// Hides what is selected, or shows it when it is hidden.
void ToggleSelectionHidden(ScoreView& view);
// Everywhere: in the full score and in all parts, also in those that had it otherwise.
void SetSelectionVisibility(ScoreView& view, ItemVisibility visibility, bool everywhere = false);
