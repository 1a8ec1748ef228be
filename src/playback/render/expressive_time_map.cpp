/*
 * Derives small shifts of time from the melody of each bar. PrepareBar picks the leading stave,
 * smooths its curve into a profile and finds the scale that turns the profile into ticks;
 * MapPosition then applies both to single positions. The end of the profile, the recent ranges and
 * the latest tick are carried from bar to bar, so each bar has to be prepared once, before its
 * positions are mapped.
 */
#include "playback/render/expressive_time_map.h"

#include "score/bars/bar.h"
#include "score/bars/bar_position.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/signatures/meter.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr int kSlotsPerBeat = 4;
constexpr size_t kBarsOfMean = 4;

// The mean of the values around each one, fewer at the ends.
std::vector<float> Smooth(const std::vector<float>& values) {
    // Of 16 values, number 8 becomes the mean of 4 to 11. Near the end the window starts one
    // later, so that both ends are treated alike: number 0 takes 0 to 3, number 15 takes 12 to 15.
    const int count = static_cast<int>(values.size());
    const int window = count / 2;
    const int before = window / 2;
    const int after = window - before;
    std::vector<float> smooth(values.size());
    for (int i = 0; i < count; ++i) {
        const int first = std::max(i - before + (i >= count - after ? 1 : 0), 0);
        const int last = std::min(i + after, count);
        const float sum = std::accumulate(values.begin() + first, values.begin() + last, 0.0F);
        smooth[i] = sum / static_cast<float>(std::max(last - first, 1));
    }
    return smooth;
}

float Mean(const auto& values) {
    return std::accumulate(values.begin(), values.end(), 0.0F) / static_cast<float>(values.size());
}

} // namespace

// A stave's index in the score is its index here as well, so the staves must stay the same while
// this is in use.
ExpressiveTimeMap::ExpressiveTimeMap(const Music& music)
    : music_(music), melodies_(music.GetNumStaves()) {}

// The stave with the most notes leads, the highest of several. What is no melody, or lies low,
// counts less.
TimingCurve ExpressiveTimeMap::FindLeadingCurve(int bar, int slots, int step) {
    constexpr int fewNotes = 5;
    constexpr float littleWeight = 0.01F;
    constexpr float lowWeight = 0.4F; // for each octave
    constexpr int octave = 24;
    TimingCurve leading(slots, step);
    int highestLow = 0;
    for (size_t i = 0; i < melodies_.size(); ++i) {
        const Stave& stave = music_.GetStaveAt(static_cast<int>(i));
        const StaveType* const type = stave.GetStaveTypeAt(bar, kBarStart, PartSelection());
        const Bar* const notes = stave.GetBarAt(bar);
        if (!notes || (type && type->Category != StaveType::Pitched)) continue;
        TimingCurve curve = melodies_[i].MakeCurve(*notes, slots, step);
        highestLow = std::max(highestLow, curve.lowPitch);
        // At equal counts the higher top pitch decides.
        const int more = curve.CountMarks() - leading.CountMarks();
        if (more > 0 || (more == 0 && curve.highPitch > leading.highPitch))
            leading = std::move(curve);
    }
    if (leading.CountMarks() < fewNotes) leading.Scale(littleWeight);
    // Pitches count quarter tones, and a part of an octave counts as a whole one. A lowest pitch
    // of 90 against 120 on the highest stave gives (30 + 23) / 24 = 2 octaves, and a weight of 0.4
    // * 0.4 = 0.16.
    const int octavesBelow = (highestLow - leading.lowPitch + octave - 1) / octave;
    leading.Scale(std::pow(lowWeight, static_cast<float>(octavesBelow)));
    return leading;
}

void ExpressiveTimeMap::MakeProfile(const TimingCurve& curve) {
    constexpr float steepEnd = -3;
    profile_ = Smooth(curve.GetValues());
    const float mean = Mean(profile_);
    // A steep end is carried over by half: -8 becomes -4, while -2 stays.
    const float start = lastEnd_ < steepEnd ? lastEnd_ / 2 : lastEnd_;
    const auto last = static_cast<float>(profile_.size() - 1);
    for (size_t i = 0; i < profile_.size(); ++i) {
        // Without its mean, the profile moves some slots later and others earlier, and doesn't
        // shift the bar as a whole.
        profile_[i] -= mean;
        // It goes on where the bar before has ended.
        const float share = static_cast<float>(i) / last;
        // The first slot takes the old end alone, the last one its own value alone. At least four
        // slots are asked for, so `last` isn't 0.
        if (start != 0) profile_[i] = share * profile_[i] + (1 - share) * start;
    }
}

void ExpressiveTimeMap::PrepareBar(int bar, const Meter& meter) {
    constexpr float unit = 30;
    constexpr float perLevel = 0.2F;
    constexpr float beforeMeanIsKnown = 0.3F;
    // INT32_MIN stands for a bar that has given out no tick yet, and so sets no limit for the
    // next.
    latestBefore_ = latest_;
    latest_ = INT32_MIN;
    barLength_ = music_.GetBarLength(bar);
    // At least 4, so that `step_`, by which MapPosition divides, is never 0. A beat of 96 in a bar
    // of 384 gives steps of 24 and 16 slots.
    const int beat = std::max(meter.GetBeatLength(), kSlotsPerBeat);
    step_ = beat / kSlotsPerBeat;
    if (bar == 1) lastEnd_ = 0;
    MakeProfile(FindLeadingCurve(bar, kSlotsPerBeat * std::max(barLength_ / beat, 1), step_));

    const auto [lowest, highest] = std::minmax_element(profile_.begin(), profile_.end());
    lastRanges_.push_back(*highest - *lowest);
    if (lastRanges_.size() > kBarsOfMean) lastRanges_.pop_front();
    // The mean over up to four bars, this one included, keeps the scale from jumping with a single
    // lively or flat bar.
    const float range = Mean(lastRanges_);
    float wanted =
        unit * perLevel * static_cast<float>(music_.GetPlaybackData().options.GetRubatoLevel());
    if (lastRanges_.size() < kBarsOfMean) wanted *= beforeMeanIsKnown;
    // An almost flat profile isn't stretched, as dividing by its range would blow it up. Otherwise
    // a wanted 30 over a range of 10 gives 3.
    scale_ = range < 1 ? 1 : wanted / range;
    lastEnd_ = profile_.back();
}

int ExpressiveTimeMap::MapPosition(int position, int32_t barStart) {
    // Grace notes and glissandi that lead to the bar sound in the time of the one before.
    if (position < 0 || position > barLength_ || profile_.empty()) return position;
    // The end of the bar would fall into a slot past the last one, so it shares the last.
    const float offset = profile_[std::min<size_t>(position / step_, profile_.size() - 1)];
    // With steps of 24, position 50 lies in slot 2. An offset of 2.7 is cut to 2, and a scale of 3
    // makes the position 56.
    const int shaped = static_cast<int>(static_cast<float>(position) + std::trunc(offset) * scale_);
    const int32_t tick = std::max(barStart + shaped, latestBefore_);
    latest_ = std::max(latest_, tick);
    return tick - barStart;
}
