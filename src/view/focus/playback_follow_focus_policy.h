#pragma once

#include "score/music.h"
#include "view/focus/score_focus_policy.h"

// Keeps the playback line in sight, and with it as much of the music that comes as fits.
class PlaybackFollowFocusPolicy : public ScoreFocusPolicy {
public:
    explicit PlaybackFollowFocusPolicy(const BarPlace& place) : place_(place) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    BarPlace place_;
};
