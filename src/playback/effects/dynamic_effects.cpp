/*
 * Turns volumes from 0 to 100 into note velocities of at most 127. A dynamic changes the volume
 * stored for its voices in the stave's state, while accents and hairpins reshape the notes of the
 * chords handed to them. A hairpin only reads the stored volume as it runs and writes its goal
 * there at the end, so its chords measure from the same start unless a dynamic steps in.
 */
#include "playback/effects/dynamic_effects.h"

#include "playback/effects/chord_event.h"
#include "playback/states/stave_play_state.h"

#include <algorithm>

namespace {

constexpr float kVelocityPerVolume = 1.27F;
constexpr float kHighestVelocity = 127;

int AsVelocity(float velocity) {
    return static_cast<int>(std::clamp(velocity, 0.0F, kHighestVelocity));
}

bool HasVoice(uint8_t voices, int voice) {
    return voices >> voice & 1;
}

} // namespace

bool VelocityEffect::PerformOnStave(StavePlayState& state, MIDIRenderer&, bool) {
    for (int voice = 0; voice < kVoiceCount; ++voice) {
        if (!HasVoice(voices_, voice)) continue;
        if (mode_ == Mode::Absolute)
            state.SetVolume(voice, value_);
        else
            state.SetVolume(voice, state.GetVoice(voice).volume + value_);
    }
    // A hairpin that began elsewhere would overwrite this dynamic when it finishes, so it gives up
    // these voices. One that begins here keeps them.
    if (mode_ == Mode::Absolute)
        for (const auto& effect : state.GetActiveEffects())
            if (auto* const hairpin = dynamic_cast<HairpinVelocityEffect*>(effect.get()))
                if (!(hairpin->GetTime() == GetTime())) hairpin->LeaveVoices(voices_);
    return false;
}

bool AccentEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer&, bool) {
    if (!HasVoice(voices_, chord.voice)) return false;
    for (NoteEvent& note : chord.notes)
        note.ShapeVelocity(
            AsVelocity(static_cast<float>(note.velocity) + change_ * kVelocityPerVolume));
    return false;
}

HairpinVelocityEffect::Goal HairpinVelocityEffect::GetGoalFrom(float volume) const {
    if (!isRelative_) return {GetLength(), value_};
    if (silence_ == Silence::AtEnd) return {GetLength(), 0};
    if (silence_ == Silence::AtStart) return goal_.value_or(Goal{GetLength(), volume});
    // The dynamic counts only if it lies the way the hairpin goes. From 50 with an amount of 20, a
    // goal of 80 is taken; one of 40 is not, and the volume goes to 70.
    const bool isLedTo = goal_ && (goal_->volume - volume) * value_ > 0;
    return isLedTo ? *goal_ : Goal{GetLength(), volume + value_};
}

bool HairpinVelocityEffect::ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer&,
                                         bool) {
    if (!HasVoice(voices_, chord.voice)) return false;
    const float volume = state.GetVoice(chord.voice).volume;
    const float start = silence_ == Silence::AtStart ? 0 : volume;
    const Goal goal = GetGoalFrom(volume);
    for (NoteEvent& note : chord.notes) {
        const auto elapsed =
            static_cast<float>(std::max(GetElapsed(chord.GetTime()) + note.offset, 0));
        const float share = std::min(elapsed / static_cast<float>(goal.distance), 1.0F);
        // What sets the note apart from the plain velocity is added again. Halfway from 50 to 80,
        // a note 10 above plain gets 65 * 1.27 + 10, cut to 92.
        note.ShapeVelocity(AsVelocity((start + share * (goal.volume - start)) * kVelocityPerVolume +
                                      static_cast<float>(note.velocity - chord.plainVelocity)));
    }
    return false;
}

// What comes after a silence is as loud as before it, until a dynamic says more.
void HairpinVelocityEffect::FinishOnStave(StavePlayState& state, MIDIRenderer&, bool) {
    if (isRelative_ && silence_ == Silence::AtEnd) return;
    for (int voice = 0; voice < kVoiceCount; ++voice)
        if (HasVoice(voices_, voice))
            state.SetVolume(voice, GetGoalFrom(state.GetVoice(voice).volume).volume);
}
