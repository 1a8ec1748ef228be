/*
 * Turns a chord into timed notes, or into separate note-on and note-off events when ties are
 * involved. PerformOnStave sets the tick and lets the active effects take the chord over before
 * Sound runs. Held notes in the stave's state link the chords of a tie, so chords have to arrive
 * in playing order.
 */
#include "playback/effects/chord_event.h"

#include "playback/render/midi_renderer.h"
#include "score/notes/note_rest.h"
#include "score/options/playing_options.h"

#include <algorithm>
#include <cstdlib>

bool ChordEvent::PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) {
    tick = renderer.GetBarStartTick() + GetTime().position;
    for (auto& effect : state.GetActiveEffects())
        if (effect->ProcessChord(*this, state, renderer, sounds)) return false;
    if (sounds) Sound(state, renderer);
    return false;
}

void ChordEvent::HoldUntil(int end, double seconds, double tempo) {
    constexpr double secondsPerMinute = 60;
    const int held = std::clamp(MIDIRenderer::GetHoldLength(seconds), 1, std::max(end, 1));
    // The hold takes up the last ticks before `end`.
    holdStart_ = end - held;
    // Ticks to spend per tick of normal playing. Two seconds at tempo 120 last four quarter notes;
    // squeezed into one quarter they give 0.25.
    holdSpeed_ = std::min(held / (seconds * tempo / secondsPerMinute * kQuarterNote), 1.0);
}

// Runs at full speed up to the hold and slower inside it. With the hold at 100, a speed of 0.5 and
// 30 ticks from 90, it is 10 plus 20 * 0.5, so 110.
double ChordEvent::After(double place, double ticks) const {
    constexpr double shortest = 2;
    const double before = holdSpeed_ < 1 ? std::clamp(holdStart_ - place, 0.0, ticks) : ticks;
    return place + std::max(before + (ticks - before) * holdSpeed_, std::min(ticks, shortest));
}

void ChordEvent::Sound(StavePlayState& state, MIDIRenderer& renderer) const {
    const int position = tick - renderer.GetBarStartTick();
    const int32_t writtenEnd = tick + length;
    const bool anyVoice = renderer.GetOptions().GetTiesBetweenVoices();
    std::vector<HeldNote>& heldNotes = state.GetHeldNotes();

    for (const NoteEvent& note : notes) {
        if (!note.isAudible) continue;
        const MIDIRenderer::TimedNote timed{.pitch = note.pitch,
                                            .velocity = attack > 0 ? attack : note.velocity,
                                            .start = position + note.offset,
                                            .end = position + note.offset + note.length,
                                            .source = source,
                                            .sound = sound};
        const auto held = std::find_if(heldNotes.begin(), heldNotes.end(), [&](const auto& other) {
            return other.pitch == note.pitch && (anyVoice || other.voice == voice) &&
                   std::abs(other.end - tick) <= kTieTolerance;
        });
        const bool isTieEnd = !isGrace && !note.isLeadIn && held != heldNotes.end();
        if (note.isTiedOn) {
            const bool isLetGo = note.hasLiveLength && note.length < length;
            const int32_t keyUp = isLetGo ? tick + note.offset + note.length : INT32_MAX;
            // The middle of a tie only prolongs the held note and sounds nothing new.
            if (isTieEnd) {
                held->end = writtenEnd;
                held->keyUp = std::min(held->keyUp, keyUp);
                continue;
            }
            renderer.AddNoteOn(timed);
            heldNotes.push_back({note.pitch, voice, writtenEnd, sound, keyUp});
        } else if (isTieEnd) {
            // The key went up before this chord began, so the note ends there.
            const bool wasLetGo = note.hasLiveLength && note.length == 0 && held->keyUp < tick;
            const int end = wasLetGo ? held->keyUp - renderer.GetBarStartTick() : timed.end;
            renderer.AddNoteOff(note.pitch, end, held->sound);
            heldNotes.erase(held);
        } else {
            renderer.AddTimedNote(timed);
        }
    }
}
