#pragma once

class ScoreView;

void FindInScore(ScoreView& view);
void FindAgain(ScoreView& view); // from the last match on, where it was searched last
void FilterScore(ScoreView& view);
void FilterAgain(ScoreView& view); // as it was filtered last
