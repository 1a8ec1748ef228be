#pragma once

class ScoreView;

// Writes the name of the chord that the selected notes sound over them.
void NameSelectedChord(ScoreView& view);
