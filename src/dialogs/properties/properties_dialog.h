#pragma once

class ScoreView;

// What a score says about itself, its file, and what it tells readers on the web.
void ShowScoreProperties(ScoreView& view);
