/*
 * Passes program changes, controllers, data, notes and lyrics on to the renderer at the place of
 * the effect. What alters the sound goes into the stave's state first, and the renderer is then
 * given the sound that the state reports. When `sounds` is false no message is added, yet the
 * state and the renderer still follow the sound, so that it is known when playing is heard again.
 */
#include "playback/effects/message_effects.h"

#include "playback/render/midi_renderer.h"

namespace {

void PlaySound(const StavePlayState& state, MIDIRenderer& renderer, int position, bool sounds) {
    if (sounds)
        renderer.AddProgramChange(state.GetSound(), position);
    else
        renderer.FollowSound(state.GetSound());
}

} // namespace

// One class carries many kinds of message, so the key comes from the kind. Controllers and the
// three data kinds share one place in the order.
int TextMessageEffect::SortKey() const {
    switch (message_.kind) {
    case TextMessage::Kind::Controller:
    case TextMessage::Kind::Data:
    case TextMessage::Kind::RawData:
    case TextMessage::Kind::SystemExclusive:
        return EffectOrder::Controller;
    case TextMessage::Kind::Program:
        return EffectOrder::Patch;
    case TextMessage::Kind::NoteOn:
    case TextMessage::Kind::NoteOff:
        return EffectOrder::NoteMessage;
    case TextMessage::Kind::PitchBend:
        return EffectOrder::PitchWheel;
    case TextMessage::Kind::KeyPressure:
        return EffectOrder::KeyPressure;
    case TextMessage::Kind::ChannelPressure:
        return EffectOrder::ChannelPressure;
    case TextMessage::Kind::Tempo:
        return EffectOrder::Tempo;
    }
    return EffectOrder::TextMessage;
}

bool TextMessageEffect::PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) {
    const int position = GetTime().position + delay_;
    if (message_.kind == TextMessage::Kind::Program) {
        state.SelectSound(message_.patch);
        PlaySound(state, renderer, position, sounds);
        return false;
    }
    // Noted before `sounds` is looked at, so that the state also knows controllers that are passed
    // over in silence.
    if (message_.kind == TextMessage::Kind::Controller)
        state.NoteController(message_.first, message_.second);
    // Data kinds are sent and done with here; the switch takes what is left.
    if (!sounds || SendData(renderer)) return false;
    switch (message_.kind) {
    case TextMessage::Kind::ChannelPressure:
        renderer.AddMessage(kChannelPressure, message_.first, 0, position);
        break;
    case TextMessage::Kind::PitchBend:
        renderer.AddMessage(kPitchBend, message_.first, message_.second, position);
        break;
    case TextMessage::Kind::Controller:
        renderer.AddControlChange(message_.first, message_.second, position);
        break;
    case TextMessage::Kind::KeyPressure:
        renderer.AddMessage(kKeyPressure, message_.first, message_.second, position);
        break;
    case TextMessage::Kind::NoteOn:
        renderer.AddMessage(kNoteOn, message_.first, message_.second, position);
        break;
    case TextMessage::Kind::NoteOff:
        // A MIDI data byte cannot be negative, so a second value below 0 goes out as a release
        // velocity of 0.
        renderer.AddMessage(kNoteOff, message_.first, std::max(message_.second, 0), position);
        break;
    case TextMessage::Kind::Tempo:
        renderer.SetTempo(message_.first, position);
        break;
    default:
        break;
    }
    return false;
}

// Only the three data kinds do anything here. A message of another kind has no effect without a
// stave.
bool TextMessageEffect::PerformOnMeter(MeterPlayState&, MIDIRenderer& renderer, bool sounds) {
    if (sounds) SendData(renderer);
    return false;
}

// True if the message was of a data kind, which tells the caller that nothing is left to send.
bool TextMessageEffect::SendData(MIDIRenderer& renderer) const {
    const bool isPart = message_.kind == TextMessage::Kind::Data;
    if (!isPart && message_.kind != TextMessage::Kind::RawData &&
        message_.kind != TextMessage::Kind::SystemExclusive)
        return false;
    renderer.AddSystemExclusive(isPart, message_.bytes, GetTime().position + delay_);
    return true;
}

bool PatchChangeEffect::PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) {
    state.SelectSound(patch_);
    PlaySound(state, renderer, GetTime().position, sounds);
    return false;
}

bool NamedPatchChangeEffect::PerformOnStave(StavePlayState& state, MIDIRenderer& renderer,
                                            bool sounds) {
    const auto patch = renderer.FindSound(name_);
    // A name the renderer finds no sound for leaves the present one in force.
    if (!patch) return false;
    state.SelectSound(*patch);
    PlaySound(state, renderer, GetTime().position, sounds);
    return false;
}

bool TechniqueEndEffect::PerformOnStave(StavePlayState& state, MIDIRenderer& renderer,
                                        bool sounds) {
    for (const TechniqueWord& word : GetTechniqueSounds()) {
        // The sound is given up only while it is still one that a word of this technique calls
        // for. Another one chosen in the meantime stays.
        if (word.technique != technique_ || renderer.FindSound(word.text) != state.GetSound())
            continue;
        state.SelectSound(MIDIPatch::None());
        PlaySound(state, renderer, GetTime().position, sounds);
    }
    return false;
}

bool LyricEffect::PerformOnStave(StavePlayState&, MIDIRenderer& renderer, bool sounds) {
    if (sounds) renderer.AddText(MetaType::Lyric, text_, GetTime().position);
    return false;
}
