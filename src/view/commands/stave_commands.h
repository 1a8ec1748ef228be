#pragma once

class ScoreView;

// Staves beside those of the selected passage, in the same instrument.
void AddExtraStave(ScoreView& view, bool isBelow);
// One that is only seen along the passage: for another way to play it.
void AddOssia(ScoreView& view, bool isBelow);
