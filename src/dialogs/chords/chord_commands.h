#pragma once

class ScoreView;

// The chosen diagram goes to the selection, or where the user clicks next. When a diagram is all
// that is selected, it is changed.
void CreateChordDiagram(ScoreView& view);
