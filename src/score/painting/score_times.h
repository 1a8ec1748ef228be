#pragma once

#include "core/text/text.h"

#include <vector>

// Knows when the music is played, in texts as the score writes its times. Painters that have one
// draw them over the bars.
class ScoreTimes {
public:
    struct HitPointMark {
        int position; // in its bar
        String text;
    };

    virtual std::vector<String> GetBarTimes(int bar) = 0; // one for each time that it is played
    virtual std::vector<HitPointMark> GetHitPoints(int bar) = 0;
    virtual String GetDuration() = 0;

protected:
    ~ScoreTimes() = default;
};
