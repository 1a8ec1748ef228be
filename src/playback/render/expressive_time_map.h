#pragma once

#include "playback/render/timing_curve.h"

#include <deque>

class Music;
struct Meter;

// Rubato: moves the notes of a bar a little, so that the music pushes on and holds back with its
// melody. The times of a bar change, its length doesn't. Lengths are ticks.
class ExpressiveTimeMap {
public:
    explicit ExpressiveTimeMap(const Music& music);

    // Bars are prepared in the order in which they are played.
    void PrepareBar(int bar, const Meter& meter);
    // `barStart` is the tick at which the bar begins. Notes don't begin before those of the bar
    // before.
    int MapPosition(int position, int32_t barStart);

private:
    TimingCurve FindLeadingCurve(int bar, int slots, int step);
    void MakeProfile(const TimingCurve& curve);

    const Music& music_;
    std::vector<StaveMelody> melodies_; // by stave
    std::vector<float> profile_;        // how much later each slot begins, before it is scaled
    int step_ = 1;
    int barLength_ = 0;
    float scale_ = 0;
    float lastEnd_ = 0;            // of the profile of the bar before
    std::deque<float> lastRanges_; // of the profiles
    int32_t latest_ = INT32_MIN;   // tick that this bar has given out
    int32_t latestBefore_ = INT32_MIN;
};
