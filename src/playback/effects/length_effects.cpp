/*
 * Changes how long the notes of a chord last and when they begin; for whole voices it only stores
 * a percentage in the stave's state. Lengths go through `ShapeLength`, which leaves recorded ones
 * alone, and notes that are tied on keep theirs, so that no gap opens before the later chord. The
 * effects on chords pass over grace chords.
 */
#include "playback/effects/length_effects.h"

#include "playback/effects/chord_event.h"
#include "playback/render/midi_renderer.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kWhole = 100; // percent
constexpr int kShortestNote = 2;

} // namespace

bool VoiceNoteLengthEffect::PerformOnStave(StavePlayState& state, MIDIRenderer&, bool) {
    for (int voice = 0; voice < kVoiceCount; ++voice)
        if (voices_ >> voice & 1) state.GetVoice(voice).lengthPercent = percent_;
    return false;
}

bool NoteLengthEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer& renderer,
                                    bool) {
    if (!(voices_ >> chord.voice & 1) || chord.isGrace) return false;
    const bool isLast = GetElapsed(chord.GetTime()) + 1 >= GetLength();
    const int percent = isLast ? lengths_.last : lengths_.inside;
    const int most = std::max(renderer.ToTicks(lengths_.mostSeconds, chord.GetTime().position), 0);
    // A slur within this one finds it gone.
    const double scale = std::exchange(chord.lengthScale, 1);
    for (NoteEvent& note : chord.notes) {
        if (note.isTiedOn) continue;
        // Undoes the scale first: 384 at 0.8 is 480 plain. At 80 percent that would be 384 again,
        // but if `most` is 24 it becomes 456.
        const int plain = static_cast<int>(std::lround(note.length / scale));
        const int wanted = std::max(plain * percent / kWhole, kShortestNote);
        note.ShapeLength(std::clamp(wanted, plain - most, plain + most));
    }
    return false;
}

bool BreathEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer&, bool) {
    if (!(voices_ >> chord.voice & 1) || chord.isGrace) return false;
    // The breath takes at most half of the written length: of 120 ticks, 60 stay even if `ticks_`
    // is 120. Notes that are shorter already are not drawn out.
    for (NoteEvent& note : chord.notes)
        if (!note.isTiedOn)
            note.ShapeLength(
                std::min(note.length, std::max(chord.length - ticks_, chord.length / 2)));
    return false;
}

bool ArpeggioEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer& renderer,
                                  bool) {
    if (chord.IsRest() || chord.isGrace) return false;
    const int count = std::max(static_cast<int>(pitches_.size()), 1);
    const int step =
        std::min(chord.length / count, renderer.ToTicks(time_, chord.GetTime().position));
    for (size_t i = 0; i < chord.notes.size(); ++i) {
        NoteEvent& note = chord.notes[i];
        // Written notes are found by index, so nothing may be put before the chord's own notes
        // until this is done.
        const auto place = pitches_.find(chord.source->Notes()[i].Chrom2());
        if (note.hasLiveStart || place == pitches_.end()) continue;
        const auto lower = static_cast<int>(std::distance(pitches_.begin(), place));
        const int before = isDownwards_ ? count - 1 - lower : lower;
        // With 3 pitches and a step of 40, the notes begin 0, 40 and 80 ticks later and lose as
        // much length, so they still end together.
        note.offset += before * step;
        if (!note.isTiedOn) note.ShapeLength(std::max(note.length - before * step, kShortestNote));
    }
    return false;
}
