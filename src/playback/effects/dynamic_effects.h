#pragma once

#include "playback/effects/play_effect.h"

#include <optional>

// Volumes go from 0 to 100.

// A dynamic: the voices go on at that volume, or at so much more.
class VelocityEffect : public PlayEffectOfKind<VelocityEffect, EffectOrder::Velocity> {
public:
    enum class Mode { Absolute, Relative };
    VelocityEffect(Mode mode, float value, uint8_t voices)
        : mode_(mode), value_(value), voices_(voices) {}
    bool AddsUp() const override { return mode_ == Mode::Relative; }
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    Mode mode_;
    float value_;
    uint8_t voices_;
};

// Changes the volume of what begins at one place alone.
class AccentEffect : public PlayEffectOfKind<AccentEffect, EffectOrder::Velocity, PlacePlayEffect> {
public:
    AccentEffect(float change, uint8_t voices) : change_(change), voices_(voices) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    float change_;
    uint8_t voices_;
};

// Leads the volume to a goal, or by an amount. A dynamic that it leads up or down to counts more
// than the amount.
class HairpinVelocityEffect
    : public PlayEffectOfKind<HairpinVelocityEffect, EffectOrder::Hairpin, LengthRangedPlayEffect> {
public:
    // The dynamic where a hairpin ends.
    struct Goal {
        int distance; // ticks
        float volume;
    };
    enum class Silence { None, AtStart, AtEnd };
    HairpinVelocityEffect(int length, bool isRelative, int value, uint8_t voices,
                          std::optional<Goal> goal = {}, Silence silence = Silence::None)
        : PlayEffectOfKind(length), isRelative_(isRelative), value_(static_cast<float>(value)),
          voices_(voices), goal_(goal), silence_(silence) {}
    bool AddsUp() const override { return isRelative_; }
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;
    void FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;
    // A dynamic that stands in the hairpin takes over.
    void LeaveVoices(uint8_t voices) { voices_ &= ~voices; }

private:
    Goal GetGoalFrom(float volume) const;

    bool isRelative_;
    float value_;
    uint8_t voices_;
    std::optional<Goal> goal_;
    Silence silence_;
};
