/*
 * Sets and bends the tempo as playing moves along the system stave. A mark acts once and is also
 * noted in the meter state, where later marks can look it up. A slope stays in force, and
 * ApplyOnMeter writes the tempo steps that fall into each stretch of time it is given. The kinds
 * of slope differ in step length, goal and Shape, which turns a share of the time into a share of
 * the change.
 */
#include "playback/effects/tempo_effects.h"

#include "playback/render/midi_renderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double kPercent = 0.01;
constexpr int kRampSteps = 16;
constexpr int kShortestStep = 16;
constexpr int kLongestStep = 256;
constexpr int kRitardSteps = 10;
constexpr double kSameTempo = 0.01;
constexpr double kRubatoPercent = 85; // of the tempo, where it is slowest

// Of a parabola that early and late ramps follow.
constexpr double kBend = 0.67;
constexpr double kFlatEnd = 1 - kBend;
// The parabola rises by 1 - 0.33 * 0.33 = 0.8911 over the whole length; dividing by this makes the
// curves run from 0 to 1.
constexpr double kBendHeight = 1 - kFlatEnd * kFlatEnd;

int GetRampStep(int length) {
    return std::clamp(length / (kRampSteps + 1), kShortestStep, kLongestStep);
}

} // namespace

bool TempoEffect::PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool) {
    const int position = GetTime().position;
    const double tempo = kind_ == Kind::Absolute  ? value_
                         : kind_ == Kind::Percent ? renderer.GetTempo(position) * value_ * kPercent
                         : kind_ == Kind::First   ? state.GetFirstMarkedTempo()
                                                  : state.GetMarkedTempo();
    if (tempo <= 0) return false;
    state.EndTempoSlopesBefore(GetTime());
    state.SetMarkedTempo(tempo);
    state.NoteTempoMark(GetTime(), tempo);
    renderer.SetTempo(tempo, position);
    return false;
}

bool TempoSlopeEffect::PerformOnMeter(MeterPlayState& state, MIDIRenderer&, bool) {
    // Running slopes end here even if this one has no length or goal and so doesn't last itself.
    state.EndTempoSlopes();
    return target_ > 0 && GetLength() > 0;
}

void TempoSlopeEffect::ApplyOnMeter(MeterPlayState& state, MIDIRenderer& renderer, int from,
                                    int to) {
    // Counted from the current bar, so it is negative once the slope has crossed a barline.
    const int start = GetTime().Total() - state.GetBarTime();
    const int end = start + GetLength();
    if (start_ == 0) {
        start_ = renderer.GetTempo(start); // that of a mark beside it, whichever comes first
        // From here on the goal is a tempo, no longer a percentage: 85 of 120 becomes 102. start_
        // is set by now, which keeps a later call from converting it again.
        if (isPercent_) target_ *= start_ * kPercent;
    }
    // Rounded up to the first step that is not before this stretch: 20 ticks in, with steps of 16,
    // (20 + 15) / 16 = 2, so the next one is at 32.
    const int passed = std::max(from - start + stepLength_ - 1, 0) / stepLength_;
    for (int step = passed; step < stepCount_; ++step) {
        const int at = start + step * stepLength_;
        if (at >= to) return;
        const double share = static_cast<double>(at - start) / GetLength();
        renderer.SetTempo(start_ + (target_ - start_) * Shape(share), at);
    }
    const double last = start_ + (target_ - start_) * Shape(1);
    const bool isReached = std::abs(renderer.GetTempo(end) - last) < kSameTempo;
    if (from < end && end <= to && !isReached) renderer.SetTempo(last, end);
}

TempoRampEffect::TempoRampEffect(int length, bool isPercent, double target, Curve curve)
    : PlayEffectOfKind(length, isPercent, target, GetRampStep(length)), curve_(curve) {}

double TempoRampEffect::Shape(double share) const {
    // Halfway, left is 0.665 and about 0.63 of the change is done; the late curve has then done
    // about 0.37.
    if (curve_ == Curve::Early) {
        const double left = 1 - kBend * share;
        return (1 - left * left) / kBendHeight;
    }
    if (curve_ == Curve::Late) {
        const double done = kFlatEnd + kBend * share;
        return 1 - (1 - done * done) / kBendHeight;
    }
    return share;
}

StepRitardEffect::StepRitardEffect(int length, int percent)
    : PlayEffectOfKind(length, true, percent, std::max(length / kRitardSteps, 1)) {}

// Its last step reaches the goal.
double StepRitardEffect::Shape(double share) const {
    // Tenths of the time are divided by nine: halfway gives 5 / 9, and a share of 0.9 already
    // gives 1.
    return std::min(std::round(share * kRitardSteps) / (kRitardSteps - 1), 1.0);
}

RubatoEffect::RubatoEffect(int length)
    : PlayEffectOfKind(length, true, kRubatoPercent, GetRampStep(length)) {}

double RubatoEffect::Shape(double share) const {
    // 0 at both ends and 1 in the middle, so a tempo of 100 sinks to 85 and comes back to 100.
    return std::sin(share * std::numbers::pi);
}

bool TempoPulseEffect::PerformOnStave(StavePlayState&, MIDIRenderer& renderer, bool sounds) {
    if (sounds) renderer.AddTempoHold(seconds_, end_);
    return false;
}

bool SwingEffect::PerformOnMeter(MeterPlayState& state, MIDIRenderer&, bool) {
    state.SetSwing(pattern_, GetTime().position);
    return false;
}

bool SongStartEffect::PerformOnMeter(MeterPlayState& state, MIDIRenderer&, bool) {
    state.BeginSong();
    return false;
}
