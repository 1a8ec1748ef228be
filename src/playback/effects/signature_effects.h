/*
 * Two effects that act once, where they stand: the metre on the system stave through
 * PerformOnMeter, the key on a stave through PerformOnStave. Each leaves the other hook to the
 * base class, which does nothing there.
 */
#pragma once

#include "playback/effects/play_effect.h"
#include "score/signatures/meter.h"

// Another metre begins.
class TimeSignatureEffect : public PlayEffect {
public:
    explicit TimeSignatureEffect(const Meter& meter) : meter_(meter) {}
    int SortKey() const override { return EffectOrder::TimeSignature; }
    // The copy includes the base part, so a clone keeps its time.
    std::unique_ptr<PlayEffect> Clone() const override {
        return std::make_unique<TimeSignatureEffect>(*this);
    }
    bool PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    Meter meter_;
};

class KeySignatureEffect : public PlayEffect {
public:
    KeySignatureEffect(int sharps, bool isMajor) : sharps_(sharps), isMajor_(isMajor) {}
    int SortKey() const override { return EffectOrder::KeySignature; }
    std::unique_ptr<PlayEffect> Clone() const override {
        return std::make_unique<KeySignatureEffect>(*this);
    }
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    int sharps_;
    bool isMajor_;
};
