#pragma once

#include "playback/effects/play_effect.h"

class SwingPattern;

// Tempi are quarter notes a minute.

// A tempo mark.
class TempoEffect : public PlayEffectOfKind<TempoEffect, EffectOrder::Tempo> {
public:
    enum class Kind {
        Absolute,
        Percent, // of the tempo in force
        LastMarked,
        First,
    };
    explicit TempoEffect(Kind kind, double value = 0) : kind_(kind), value_(value) {}
    bool PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    Kind kind_;
    double value_;
};

// Leads the tempo to another one, in steps.
class TempoSlopeEffect : public LengthRangedPlayEffect {
public:
    bool PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool sounds) override;
    void ApplyOnMeter(MeterPlayState& state, MIDIRenderer& renderer, int from, int to) override;

protected:
    TempoSlopeEffect(int length, bool isPercent, double target, int stepLength)
        : LengthRangedPlayEffect(length), isPercent_(isPercent), target_(target),
          stepLength_(stepLength), stepCount_(length / stepLength) {}

    // How much of the change is done after a share of the time.
    virtual double Shape(double share) const = 0;

private:
    bool isPercent_; // of the tempo at its start
    double target_;
    int stepLength_;
    int stepCount_;
    double start_ = 0; // 0 until it is applied
};

// A line over the music.
class TempoRampEffect
    : public PlayEffectOfKind<TempoRampEffect, EffectOrder::TempoRamp, TempoSlopeEffect> {
public:
    enum class Curve { Linear, Early, Late };
    TempoRampEffect(int length, bool isPercent, double target, Curve curve);

private:
    double Shape(double share) const override;

    Curve curve_;
};

// "rit." and the like.
class StepRitardEffect
    : public PlayEffectOfKind<StepRitardEffect, EffectOrder::StepRitard, TempoSlopeEffect> {
public:
    StepRitardEffect(int length, int percent);

private:
    double Shape(double share) const override;
};

// "rubato": the music holds back, and goes on as before.
class RubatoEffect
    : public PlayEffectOfKind<RubatoEffect, EffectOrder::TempoRamp, TempoSlopeEffect> {
public:
    explicit RubatoEffect(int length);

private:
    double Shape(double share) const override;
};

// A fermata: the music rests on a chord before it goes on.
class TempoPulseEffect : public PlayEffectOfKind<TempoPulseEffect, EffectOrder::TempoPulse> {
public:
    TempoPulseEffect(double seconds, int end) : seconds_(seconds), end_(end) {}
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    double seconds_;
    int end_; // of the chord, in its bar
};

// The quavers of what follows are not played evenly. Null: they are.
class SwingEffect : public PlayEffectOfKind<SwingEffect, EffectOrder::Tempo> {
public:
    explicit SwingEffect(const SwingPattern* pattern) : pattern_(pattern) {}
    bool PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    const SwingPattern* pattern_;
};

// The next song of a score, which says how it goes: it doesn't swing because the one before did,
// and has a "Tempo I" of its own.
class SongStartEffect : public PlayEffectOfKind<SongStartEffect, EffectOrder::SongStart> {
public:
    bool PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool sounds) override;
};
