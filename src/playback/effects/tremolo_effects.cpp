/*
 * Turns chords into repeated or alternating strokes before they sound. TremoloEffect handles a
 * single chord and rewrites its notes at once. DoubleTremoloEffect needs two: it holds back the
 * first chord, waits for the next one of that voice, and puts the strokes of both into the second.
 * Both take the stroke length from StrokeLength and vary the velocities through Humanised, using
 * the tempo and the playing options of the renderer.
 */
#include "playback/effects/tremolo_effects.h"

#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/engraving/stem_length.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/options/playing_options.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kPercent = 100;
constexpr int kHighestVelocity = 127;

// How long one stroke lasts. Strokes that would be too short are slower than written.
int StrokeLength(int length, int strokes, double tempo, const PlayingOptions& options) {
    constexpr double secondsPerMinute = 60;
    constexpr double shortest = 0.01;
    int whole = kQuarterNote;
    int count = 1 << strokes;
    if (length < kQuarterNote) {
        whole = std::max(length, 1);
        // Keeps a stroke from being shorter than a tick. With three strokes and 100 ticks, 100 / 8
        // = 12 and 100 / 12 = 8 strokes; with only 5 ticks, 5 / 8 is raised to 1 and the count
        // drops to 5.
        count = whole / std::max(1, whole / count);
    }
    const double beat = secondsPerMinute / std::max(tempo, shortest);
    const double most = beat / std::max<double>(options.GetMinTremoloTime(), shortest);
    // At a tempo of 120 a beat lasts 0.5 seconds. If a stroke must last 0.1, at most 5 fit, so a
    // written 8 becomes 5. A divisor below 2 means no division at all.
    const double divisor = std::min<double>(most, count);
    return divisor < 2 ? whole : static_cast<int>(whole / divisor);
}

// In a triplet the strokes go on in three.
bool IsInTriplet(const ChordEvent& chord) {
    const TupletList tuplets = chord.source->GetBar()->BuildTupletList(
        static_cast<int16_t>(chord.GetTime().position), static_cast<uint8_t>(1 << chord.voice));
    // A note in nested tuplets doesn't count as a triplet.
    if (tuplets.Count() != 1) return false;
    const TupletSpan& tuplet = tuplets.Innermost();
    return (tuplet.left == 3 && tuplet.right == 2) || (tuplet.left == 6 && tuplet.right == 4);
}

// Hands don't strike evenly: now and then a little harder, and every second time softer.
int Humanised(int velocity, int strength, int fall, bool isSecond, MIDIRenderer& renderer) {
    if (strength == 0) return velocity;
    // The variation grows with both the velocity and the strength: 100 at strength 2 gives about
    // 1.57, and a fall of 3 then makes every second stroke about 4.7 softer. The result stays at 1
    // or more, because MIDI reads a note-on with velocity 0 as a note-off.
    const double part = static_cast<double>(velocity) * strength / kHighestVelocity;
    const double played = velocity + renderer.Random() * 2 * part - (isSecond ? fall * part : 0);
    return std::clamp(static_cast<int>(played), 1, kHighestVelocity);
}

struct Stroke {
    double start;
    double length;
};

// The strokes of a chord, which begins `before` ticks later, and the one before it. The freer the
// playing, the more they start slowly, hurry in the middle and slow down again.
std::vector<Stroke> AlternatingStrokes(const ChordEvent& second, int before, int length,
                                       int strength) {
    constexpr std::array<double, 4> factors{1, 1.05, 1.1, 1.15};
    const double factor = factors[std::min<size_t>(strength, factors.size() - 1)];
    // At strength 2 and a length of 40, strokes last 44 ticks at both ends and 36 in the middle.
    // The larger value is thus the slower playing, and it is the one used at the start and at the
    // end.
    const double fast = length * factor;
    const double slow = length * (2 - factor);
    const int total = before + second.length;
    const double middle = total / 2.0;
    std::vector<Stroke> strokes;
    for (double at = 0; at < total; at += strokes.back().length) {
        const double step = at < middle ? fast - at * (fast - slow) / middle
                                        : slow + (fast - slow) * (at - middle) / middle;
        // Strokes are timed from the first chord, but After belongs to the second, so `before` is
        // taken off for the call and added again. Strokes of the first chord reach it with
        // negative times. A step of at least one tick is asked for, as the loop must move on.
        strokes.push_back({at, second.After(at - before, std::max(step, 1.0)) + before - at});
    }
    return strokes;
}

} // namespace

bool TremoloEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer& renderer, bool) {
    if (chord.source != source_) return false;
    const PlayingOptions& options = renderer.GetOptions();
    const double tempo = renderer.GetTempo(chord.GetTime().position);
    int step = StrokeLength(chord.length, strokes_, tempo, options);
    // With two strokes a triplet quarter is cut into 2 * 3 = 6 parts, not 4. This replaces the
    // step found above, including its limit for short strokes.
    if (chord.length == kQuarterNote && IsInTriplet(chord))
        step = chord.length / ((1 << (strokes_ - 1)) * 3);
    step = std::max(step, 1);

    std::vector<NoteEvent> repeated;
    for (const NoteEvent& note : chord.notes) {
        bool isSecond = false;
        double next = 0;
        // Each note starts again from 0, so the notes of the chord are struck together. A stroke
        // that would end after the chord is left out.
        for (double at = 0; (next = chord.After(at, step)) <= chord.length;
             at = next, isSecond = !isSecond) {
            constexpr int fall = 3;
            NoteEvent stroke = note;
            stroke.isTiedOn = false;
            stroke.offset = note.offset + static_cast<int>(at);
            stroke.length =
                static_cast<int>((next - at) * options.GetTremoloNoteLength() / kPercent);
            stroke.velocity =
                Humanised(note.velocity, options.GetEspressivo(), fall, isSecond, renderer);
            repeated.push_back(stroke);
        }
    }
    // The loop reads the old notes up to its end, so they can be replaced only now.
    chord.notes = std::move(repeated);
    return false;
}

bool DoubleTremoloEffect::ProcessChord(ChordEvent& chord, StavePlayState& state,
                                       MIDIRenderer& renderer, bool sounds) {
    if (isDone_ || !sounds || chord.isGrace) return false;
    if (!first_) {
        if (chord.source != source_) return false;
        // A copy is kept, since the chord must outlast this call; returning true keeps it from
        // sounding now.
        first_ = chord;
        return true;
    }
    if (chord.voice != first_->voice) return false;
    isDone_ = true;
    // A rest can't be alternated with, so the held chord is played alone and the rest goes on as
    // usual.
    if (chord.IsRest())
        first_->Sound(state, renderer);
    else
        Alternate(chord, renderer);
    return false;
}

void DoubleTremoloEffect::Alternate(ChordEvent& second, MIDIRenderer& renderer) const {
    const PlayingOptions& options = renderer.GetOptions();
    // If the first chord begins at tick 0 and the second at 128 with a length of 128, the strokes
    // fill 256 ticks.
    const int before = second.tick - first_->tick;
    const int total = before + second.length;
    const double tempo = renderer.GetTempo(first_->GetTime().position);
    const int beams = CountFlags(*source_) > 0 ? 1 : 0; // both notes look twice as long
    const int length = std::max(StrokeLength(total, strokes_ + beams, tempo, options), 1);

    std::vector<NoteEvent> notes;
    bool isSecond = false;
    for (const Stroke& stroke :
         AlternatingStrokes(second, before, length, options.GetEspressivo())) {
        for (const NoteEvent& note : isSecond ? second.notes : first_->notes) {
            constexpr int fall = 2;
            NoteEvent struck = note;
            struck.isTiedOn = false;
            // Offsets count from the second chord, so in that example the first stroke gets -128
            // and is marked as a lead-in.
            struck.offset = static_cast<int>(stroke.start) - before;
            struck.isLeadIn = struck.offset < 0;
            struck.length =
                static_cast<int>(stroke.length * options.GetTremoloNoteLength() / kPercent);
            struck.velocity =
                Humanised(note.velocity, options.GetEspressivo(), fall, isSecond, renderer);
            notes.push_back(struck);
        }
        isSecond = !isSecond;
    }
    second.notes = std::move(notes);
}

bool DoubleTremoloEffect::IsExpired(const PlayTime& now) const {
    // The pair has to lie in one bar: another bar, or a jump back before the effect, ends the wait
    // for a second chord.
    return isDone_ || now.barStart != GetTime().barStart || now.position < GetTime().position;
}

void DoubleTremoloEffect::FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool) {
    // Once the pair is done, the first chord is already part of the strokes or has sounded alone,
    // and must not sound again.
    if (isDone_ || !first_) return;
    first_->Sound(state, renderer);
}
