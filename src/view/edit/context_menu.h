#pragma once

class ScoreView;

// What can be done with the selection, as a menu at the pointer.
void ShowSelectionMenu(ScoreView& view);
