/*
 * Connects a chord with the next one of its voice, over the keys in between or by bending the
 * pitch. A glissando keeps a copy of the first chord and holds the chord itself back until the
 * second arrives, which then gets notes at negative offsets that fill the time before it. A slide
 * lets the first chord sound and adds the bends afterwards, at positions already passed. Each
 * effect serves one pair of chords, then `isDone_` ends it.
 */
#include "playback/effects/glissando_effects.h"

#include "core/maths.h"
#include "playback/render/midi_renderer.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

constexpr int kBendStep = 4; // ticks between two messages
constexpr int kSemitone = 2; // quarter tones

bool IsWhiteKey(int pitch) {
    constexpr std::array<bool, 12> keys{true,  false, true,  false, true,  true,
                                        false, true,  false, true,  false, true};
    return keys[pitch / kSemitone % keys.size()];
}

// In semitones, for a key that is bent from one pitch to another: quarter tones above it. Glissandi
// of quarter tones never have the ordinary range, which tells them from quarter tones that stay.
int GetBendRange(int from, int to) {
    const int widest = std::max(std::abs(from), std::abs(to));
    const bool hasQuarterTones = from % kSemitone != 0 || to % kSemitone != 0;
    // The added 1 keeps the range above the ordinary one and makes up for the halving: 13 quarter
    // tones give 6 + 1 = 7 semitones or more.
    return hasQuarterTones ? std::max(widest / kSemitone, MIDIRenderer::kOrdinaryBendRange) + 1
                           : widest / kSemitone;
}

void EndBend(int quarterTones, int position, MIDIRenderer& renderer) {
    constexpr double range = kSemitone * MIDIRenderer::kOrdinaryBendRange;
    renderer.SetBendRange(MIDIRenderer::kOrdinaryBendRange, position);
    renderer.AddPitchBend(quarterTones / range, position);
}

} // namespace

bool GlissandoEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer& renderer,
                                   bool sounds) {
    if (isDone_ || !sounds || chord.voice != voice_ || chord.isGrace) return false;
    if (!first_) return TakeFirst(chord);
    if (chord.IsRest()) return false;
    // A tied chord only lengthens the first, which stays held back. If it comes 480 ticks later
    // and lasts 240, the first lasts 720. Its tie flags are taken over, so that the next chord is
    // judged by the latest one.
    if (IsTiedTo(chord)) {
        const int before = chord.tick - first_->tick;
        for (size_t i = 0; i < chord.notes.size(); ++i) {
            first_->notes[i].length = before + chord.notes[i].length;
            first_->notes[i].isTiedOn = chord.notes[i].isTiedOn;
        }
        first_->length = before + chord.length;
        return true;
    }
    isDone_ = true;
    for (NoteEvent& note : first_->notes)
        note.isTiedOn = false;
    Glide(*first_, chord, renderer);
    chord.endsGlissando = true;
    return false;
}

// Where one glissando ends and the next begins, the way to the chord has to sound all the same.
bool GlissandoEffect::TakeFirst(ChordEvent& chord) {
    if (chord.IsRest() || !(chord.GetTime() == GetTime())) {
        isDone_ = true;
        return false;
    }
    first_ = chord;
    if (!chord.endsGlissando) return true;
    // The chord carries the way of the glissando before it, at negative offsets. That stays to
    // sound now, and the chord's own notes move to `first_`. After a portamento of more than 20
    // ticks all its notes have negative offsets, so none is left to begin from.
    const auto isOfChord = [](const NoteEvent& note) { return note.offset >= 0; };
    std::erase_if(first_->notes, [&](const NoteEvent& note) { return !isOfChord(note); });
    std::erase_if(chord.notes, isOfChord);
    isDone_ = first_->IsRest();
    return false;
}

bool GlissandoEffect::IsTiedTo(const ChordEvent& chord) const {
    return std::equal(first_->notes.begin(), first_->notes.end(), chord.notes.begin(),
                      chord.notes.end(), [](const NoteEvent& before, const NoteEvent& note) {
                          return before.isTiedOn && before.pitch == note.pitch;
                      });
}

bool GlissandoEffect::IsExpired(const PlayTime& now) const {
    const int elapsed = GetElapsed(now);
    // Reaching the length does not end it yet, since the second chord may begin right there.
    return isDone_ || elapsed < 0 || elapsed > GetLength();
}

void GlissandoEffect::FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool) {
    if (!isDone_ && first_) first_->Sound(state, renderer);
}

std::vector<int> StepGlissandoEffect::FindKeys(int from, int to) const {
    const int step = to > from ? kSemitone : -kSemitone;
    std::vector<int> keys{from};
    // The target is left out, as the second chord sounds it; the first key stays whatever its
    // colour. From 120 to 128, all keys are 120, 122, 124 and 126, the white ones 120 and 124.
    for (int pitch = from + step; step > 0 ? pitch < to : pitch > to; pitch += step) {
        const bool isPlayed = type_ == GlissType::WhiteNotes   ? IsWhiteKey(pitch)
                              : type_ == GlissType::BlackNotes ? !IsWhiteKey(pitch)
                                                               : true;
        if (isPlayed) keys.push_back(pitch);
    }
    return keys;
}

void StepGlissandoEffect::Glide(const ChordEvent& first, ChordEvent& second, MIDIRenderer&) {
    constexpr int shortestStep = 16;
    const int time = second.tick - first.tick;
    std::vector<NoteEvent> notes;
    for (size_t i = 0; i < first.notes.size(); ++i) {
        const NoteEvent& start = first.notes[i];
        // A note without a partner in the second chord is played as it stands. Its offset now
        // counts from the second chord, so it goes back by the time between the two.
        if (i >= second.notes.size()) {
            notes.push_back(start);
            notes.back().offset -= time;
            notes.back().isLeadIn = true;
            continue;
        }
        const NoteEvent& target = second.notes[i];
        const std::vector<int> keys = FindKeys(start.pitch, target.pitch);
        const int count = static_cast<int>(keys.size());
        for (int step = 0; step < count; ++step) {
            NoteEvent note = start;
            note.pitch = static_cast<uint8_t>(keys[step]);
            note.offset = step * time / count - time;
            note.isLeadIn = true;
            note.length = std::max(time / count, shortestStep);
            // Adding half of `count` rounds a rising change: from 60 to 70 over 4 keys gives 60,
            // 63, 65 and 68. The second chord brings the 70.
            note.velocity =
                start.velocity + (count / 2 + (target.velocity - start.velocity) * step) / count;
            notes.push_back(note);
        }
    }
    second.notes.insert(second.notes.begin(), notes.begin(), notes.end());
}

double PortamentoEffect::Shape(double left) const {
    constexpr float earlyCurvature = -0.08F;
    constexpr float lateCurvature = 0.04F;
    if (curve_ == Curve::Linear) return left;
    return ShapeCurve(curve_ == Curve::Early ? earlyCurvature : lateCurvature,
                      static_cast<float>(left));
}

void PortamentoEffect::Glide(const ChordEvent& first, ChordEvent& second, MIDIRenderer& renderer) {
    constexpr int rangeLead = 20; // devices take the range before the notes begin
    constexpr int bendLead = 10;
    constexpr int longestHold = 256;
    // The key that sounds is the second chord's, and both ends are measured from its semitone.
    // From 120 to 135, `to` is 1 and `from` is -14. The first notes decide for the whole chord.
    const int to = second.notes.front().pitch % kSemitone;
    const int from = first.notes.front().pitch - second.notes.front().pitch + to;
    const int time = second.tick - first.tick;
    const int start = first.tick - renderer.GetBarStartTick();
    for (NoteEvent& note : second.notes) {
        // Beginning early must not move the end: with 480 ticks between the chords, a note of 240
        // begins at -460 and lasts 700.
        note.offset = rangeLead - time;
        note.isLeadIn = true;
        note.length += time - rangeLead;
    }
    // Equal pitches need no bend, and on a plain semitone their range would be 0, by which the
    // bends are divided.
    if (from == to) return;

    const int hold = curve_ == Curve::Linear ? std::min(time / 2, longestHold)
                     : curve_ == Curve::Late ? std::min(time * 2 / 3, longestHold)
                                             : 0;
    const double range = kSemitone * GetBendRange(from, to);
    renderer.SetBendRange(GetBendRange(from, to), start);
    renderer.AddPitchBend(from / range, start + bendLead);
    double sent = from / range;
    for (int at = hold; at < time; at += kBendStep) {
        const double left = Shape(static_cast<double>(time - at) / (time - hold));
        const double bend = (to + (from - to) * left) / range;
        // A bend this early would come no later than the starting one above, and one equal to the
        // last sent changes nothing.
        if (at <= bendLead || bend == sent) continue;
        renderer.AddPitchBend(bend, start + at);
        sent = bend;
    }
    EndBend(to, start + time, renderer);
}

bool SlideEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer& renderer,
                               bool sounds) {
    if (isDone_ || !sounds || chord.voice != voice_ || chord.isGrace) return false;
    if (!first_) {
        isDone_ = chord.IsRest();
        if (!isDone_) first_ = chord;
        return false;
    }
    isDone_ = true;
    if (chord.IsRest()) return false;

    const int from = first_->notes.back().pitch % kSemitone;
    // Here the first chord's key is the one that sounds, so both ends are measured from it.
    const int to = chord.notes.back().pitch - first_->notes.back().pitch + from;
    if (from == to) return false;
    const int start = first_->tick - renderer.GetBarStartTick();
    const int time = chord.tick - first_->tick;
    // A long note is heard before it is bent.
    const int hold = time >= kQuarterNote ? time / 3 : 0;
    const double range = kSemitone * GetBendRange(from, to);
    renderer.SetBendRange(GetBendRange(from, to), start);
    renderer.AddPitchBend(from / range, start);
    for (int at = hold + kBendStep; at < time; at += kBendStep)
        renderer.AddPitchBend(
            (from + static_cast<double>(to - from) * (at - hold) / (time - hold)) / range,
            start + at);
    EndBend(0, start + time, renderer);
    return false;
}

bool SlideEffect::IsExpired(const PlayTime& now) const {
    const int elapsed = GetElapsed(now);
    return isDone_ || elapsed < 0 || elapsed > GetLength();
}
