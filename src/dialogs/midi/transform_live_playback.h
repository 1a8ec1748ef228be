#pragma once

class ScoreView;

// Lets the user change how the selected notes were played.
void TransformLivePlayback(ScoreView& view);
