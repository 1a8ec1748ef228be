#pragma once

#include "playback/effects/chord_event.h"
#include "score/instruments/default_instrument.h"

#include <optional>

// Leads from a chord to the next one of its voice. That one is what sounds the way there.
class GlissandoEffect : public LengthRangedPlayEffect {
public:
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;
    bool IsExpired(const PlayTime& now) const override;
    int32_t GetWaitingTick() const override {
        return first_ && !isDone_ ? first_->tick : PlayEffect::GetWaitingTick();
    }
    // Without a second chord, the first one is played as it stands.
    void FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

protected:
    GlissandoEffect(int length, int voice) : LengthRangedPlayEffect(length), voice_(voice) {}

    // Changes the second chord.
    virtual void Glide(const ChordEvent& first, ChordEvent& second, MIDIRenderer& renderer) = 0;

private:
    bool TakeFirst(ChordEvent& chord);
    bool IsTiedTo(const ChordEvent& chord) const;

    int voice_;
    std::optional<ChordEvent> first_;
    bool isDone_ = false;
};

// Over the keys in between.
class StepGlissandoEffect
    : public PlayEffectOfKind<StepGlissandoEffect, EffectOrder::Glissando, GlissandoEffect> {
public:
    StepGlissandoEffect(int length, int voice, GlissType type)
        : PlayEffectOfKind(length, voice), type_(type) {}

private:
    void Glide(const ChordEvent& first, ChordEvent& second, MIDIRenderer& renderer) override;
    std::vector<int> FindKeys(int from, int to) const;

    GlissType type_;
};

// Without steps: the second chord's notes sound from the start, bent to the first.
class PortamentoEffect
    : public PlayEffectOfKind<PortamentoEffect, EffectOrder::Glissando, GlissandoEffect> {
public:
    enum class Curve { Linear, Early, Late };
    PortamentoEffect(int length, int voice, Curve curve)
        : PlayEffectOfKind(length, voice), curve_(curve) {}

private:
    void Glide(const ChordEvent& first, ChordEvent& second, MIDIRenderer& renderer) override;
    double Shape(double left) const;

    Curve curve_;
};

// A slide or a bend from one note to the next: the first is bent up or down to it.
class SlideEffect
    : public PlayEffectOfKind<SlideEffect, EffectOrder::Slide, LengthRangedPlayEffect> {
public:
    SlideEffect(int length, int voice) : PlayEffectOfKind(length), voice_(voice) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;
    bool IsExpired(const PlayTime& now) const override;

private:
    int voice_;
    std::optional<ChordEvent> first_;
    bool isDone_ = false;
};
