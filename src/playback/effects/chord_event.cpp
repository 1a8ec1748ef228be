#include "playback/effects/chord_event.h"

#include "playback/render/midi_renderer.h"
#include "score/note_rest.h"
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
                                            .source = source};
        const auto held = std::find_if(heldNotes.begin(), heldNotes.end(), [&](const auto& other) {
            return other.pitch == note.pitch && (anyVoice || other.voice == voice) &&
                   std::abs(other.end - tick) <= kTieTolerance;
        });
        const bool isTieEnd = !isGrace && held != heldNotes.end();
        if (note.isTiedOn) {
            if (isTieEnd) {
                held->end = writtenEnd;
                continue;
            }
            renderer.AddNoteOn(timed);
            heldNotes.push_back({note.pitch, voice, writtenEnd});
        } else if (isTieEnd) {
            renderer.AddNoteOff(note.pitch, timed.end);
            heldNotes.erase(held);
        } else {
            renderer.AddTimedNote(timed);
        }
    }
}
