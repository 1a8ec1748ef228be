#pragma once

#include "core/text/text.h"
#include "playback/effects/play_effect.h"
#include "playback/words/technique_words.h"
#include "playback/words/text_message.h"

#include <vector>

// Sends the message that a text orders.
class TextMessageEffect : public PlayEffect {
public:
    explicit TextMessageEffect(TextMessage message, int delay = 0) // in ticks
        : message_(std::move(message)), delay_(delay) {}
    int SortKey() const override;
    std::unique_ptr<PlayEffect> Clone() const override {
        return std::make_unique<TextMessageEffect>(*this);
    }
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;
    // The system stave has no channel: only whole devices are told something there.
    bool PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    bool SendData(MIDIRenderer& renderer) const; // false: the message is another one

    TextMessage message_;
    int delay_;
};

// Another sound for the stave.
class PatchChangeEffect : public PlayEffectOfKind<PatchChangeEffect, EffectOrder::Patch> {
public:
    explicit PatchChangeEffect(const MIDIPatch& patch) : patch_(patch) {}
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    MIDIPatch patch_;
};

// Another sound, by the name that the stave's device has for it. A sound that it lacks changes
// nothing.
class NamedPatchChangeEffect
    : public PlayEffectOfKind<NamedPatchChangeEffect, EffectOrder::NamedPatch> {
public:
    explicit NamedPatchChangeEffect(const String& name) : name_(name) {}
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    String name_;
};

// The end of a technique, as "tutti" ends a solo: others stay in force, such as pizzicato.
class TechniqueEndEffect : public PlayEffectOfKind<TechniqueEndEffect, EffectOrder::Patch> {
public:
    explicit TechniqueEndEffect(Technique technique) : technique_(technique) {}
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    Technique technique_;
};

class LyricEffect : public PlayEffectOfKind<LyricEffect, EffectOrder::Lyric> {
public:
    explicit LyricEffect(const String& text) : text_(text) {}
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    String text_;
};
