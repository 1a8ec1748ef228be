/*
 * Replaces each note of a chord by quick strokes that alternate between it and a pitch at a set
 * interval. ProcessChord filters by voice and lets AddTrill write the strokes of one note at a
 * time. What a tied trill needs in order to go on in the next chord, such as its stroke count,
 * velocity and timing, is kept in run_.
 */
#include "playback/effects/trill_effect.h"

#include "playback/render/midi_renderer.h"
#include "score/options/playing_options.h"

#include <algorithm>
#include <array>

bool TrillEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer& renderer, bool) {
    if (!(values_.voices >> chord.voice & 1) || chord.IsRest() || chord.isGrace) return false;
    std::vector<NoteEvent> trill;
    Run next;
    // Each note starts from the same run_, which must not change before the loop ends; the run of
    // the last note is then the one that is kept.
    for (const NoteEvent& note : chord.notes)
        next = AddTrill(chord, note, trill, renderer);
    run_ = next;
    chord.notes = std::move(trill);
    return false;
}

TrillEffect::Run TrillEffect::AddTrill(const ChordEvent& chord, const NoteEvent& note,
                                       std::vector<NoteEvent>& trill,
                                       MIDIRenderer& renderer) const {
    constexpr int percent = 100;
    constexpr int highestPitch = 255;
    constexpr int highestVelocity = 127;
    constexpr std::array<double, 4> factors{1, 1.05, 1.1, 1.2};
    const int strength = values_.isStraight ? 0 : renderer.GetOptions().GetEspressivo();
    const double factor = factors[std::min<size_t>(strength, factors.size() - 1)];
    const int gate = renderer.GetOptions().GetTremoloNoteLength();
    const int length = note.isTiedOn ? chord.length : note.length;
    const double middle = length / 2.0;

    Run run = run_;
    // A new trill takes the velocity of its note and counts from 0. A carried one keeps both, so
    // the alternation doesn't start afresh at the tie.
    if (!run.isCarried) run = {.velocity = note.velocity};
    while (run.start < length) {
        const bool isUpper = (run.count + (values_.startsAbove ? 1 : 0)) % 2;
        // It begins slowly, hurries in the middle and ends slowly, but not under a tie.
        double step = values_.step;
        // With a step of 20 and a factor of 1.1, steps shrink from 22 to 18 by the middle and grow
        // back to 22.
        if (run.start < middle && !run_.isCarried)
            step *= factor - 2 * (factor - 1) * run.start / middle;
        else if (run.start >= middle && !note.isTiedOn)
            step *= (2 - factor) + 2 * (factor - 1) * (run.start - middle) / middle;
        step = chord.After(run.start, std::max(step, 1.0)) - run.start;

        NoteEvent struck = note;
        struck.isTiedOn = false;
        if (isUpper)
            struck.pitch =
                static_cast<uint8_t>(std::clamp(note.pitch + values_.interval, 0, highestPitch));
        struck.velocity = run.velocity;
        if (strength > 0) {
            const double deviation =
                renderer.NormalDeviate() * 2 * strength - (run.count % 2 ? 3 * strength : 0);
            struck.velocity =
                std::clamp(static_cast<int>(run.velocity + deviation), 1, highestVelocity);
        }
        const int start = static_cast<int>(run.start);
        int end = static_cast<int>(run.start + step * gate / percent);
        // Without a tie, the last stroke stops at least a tick before the note's end.
        if (!note.isTiedOn) end = std::min(end, length - 1);
        struck.offset = note.offset + start;
        struck.length = end - start;
        if (struck.length > 0) trill.push_back(struck);
        ++run.count;
        run.start += step;
    }
    // Under a tie the excess is passed on: if the strokes reach 110 in a length of 100, the next
    // chord starts its first one at 10.
    run.start = note.isTiedOn ? run.start - length : 0;
    run.isCarried = note.isTiedOn;
    return run;
}
