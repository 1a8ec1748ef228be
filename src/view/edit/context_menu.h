#pragma once

class ScoreView;

// What can be done with the selection, as a menu at the pointer.
void ShowSelectionMenu(ScoreView& view);
// For the keyboard: at the lower right corner of what is selected, as far as it shows.
void ShowMenuAtSelection(ScoreView& view);
