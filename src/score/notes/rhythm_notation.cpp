/*
 * Turns a span of time in a bar into written note values. For rests, GetRests walks the beats of
 * the meter and lets AddRests fill each beat or group of beats; for notes, SplitNote asks
 * ChooseNote for the longest fitting value again and again until the span is used up. Without a
 * meter, rests are counted from 0 and notes see the whole length as one beat.
 */
#include "score/notes/rhythm_notation.h"

#include "score/bars/bar_position.h"
#include "score/notes/beam_groups.h"
#include "score/notes/beat_iterator.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace {

constexpr int kHalfNote = 512;
constexpr int kWholeNoteCode = 10;

// Rests of power-of-two lengths that never cross a larger boundary than they have to: counted from
// `low`, they grow up to the largest boundary in the span and shrink after it.
void AddRests(std::vector<RhythmNotation::Piece>& rests, int from, int to, int low, int high,
              bool dotted = false) {
    int at = std::max(from, low);
    to = std::min(to, high);
    if (at >= to) return;
    const auto add = [&](NoteValue value) {
        rests.push_back({at, value});
        at += value.Duration();
    };
    // The span has to be three times a power of two: 384 has 7 trailing zero bits, which gives
    // code 8 with a dot, 256 + 128.
    if (dotted && at == low && to == high)
        return add({std::countr_zero(static_cast<unsigned>(to - at)) + 1, 1});

    const auto first = static_cast<unsigned>(at - low);
    const auto last = static_cast<unsigned>(to - low);
    // The highest bit in which the ends differ marks the largest boundary between them. From 128
    // to 768 it is 512: growing is 384, written as 128 and 256, and shrinking is 256.
    const unsigned half = std::bit_floor(first ^ last) - 1;
    const unsigned growing = (~first & half) + 1;
    const unsigned shrinking = last & half;
    for (int code = 0; code < 32; ++code)
        if (growing >> code & 1) add({code, 0});
    // What lies beyond the boundary is written in repeated whole rests before the smaller ones.
    for (unsigned whole = shrinking / kWholeNote; whole > 0; --whole)
        add({kWholeNoteCode, 0});
    for (int code = kWholeNoteCode - 1; code >= 0; --code)
        if (shrinking >> code & 1) add({code, 0});
}

} // namespace

std::vector<RhythmNotation::Piece> RhythmNotation::GetRests(int from, int to,
                                                            DottedBeats beats) const {
    std::vector<Piece> rests;
    if (from >= to) return rests;
    if (!meter_) {
        AddRests(rests, from, to, 0, to);
        return rests;
    }

    BeatIterator beat(*meter_);
    while (beat.Start() < to) {
        const int start = beat.Start();
        const int unit = beat.Unit();
        if (!beat.IsSimple()) {
            // Only a compound beat that is covered completely gets a dotted rest; otherwise each
            // unit is filled on its own.
            const bool whole = start >= from && to >= beat.End() && unit <= kHalfNote;
            int end = beat.End();
            beat.Next();
            // Two covered compound beats make one longer dotted rest, such as 384 + 384 = 768.
            if (whole && beats == DottedBeats::Joined && !beat.IsSimple() && beat.End() <= to) {
                end = beat.End();
                beat.Next();
            }
            const int step = whole ? end - start : unit;
            for (int at = start; at < end; at += step)
                AddRests(rests, from, to, at, at + step, whole);
            continue;
        }
        // Simple beats join, up to a whole note.
        int end = std::min(beat.End(), to);
        beat.Next();
        // Beats before the span join as well, so that the boundaries are counted from the start of
        // the group. In 4/4, 256 to 1024 becomes a quarter and then a half. A beat covered only in
        // part at the end starts a group of its own.
        while (beat.IsSimple() && beat.End() <= std::min(start + kWholeNote, to)) {
            end = beat.End();
            beat.Next();
        }
        AddRests(rests, from, to, start, end);
    }
    return rests;
}

// Tries values in growing order, each plain and then dotted, and keeps the last that fits. If none
// does, the answer is code 0.
NoteValue RhythmNotation::ChooseNote(int from, int to) const {
    constexpr int longest = 4096;
    std::optional<BeatIterator> beat;
    int start = 0;
    int end = length_;
    bool startsOnBeat = from == 0;
    if (meter_) {
        beat.emplace(*meter_);
        beat->AdvanceTo(from);
        start = beat->Start();
        end = beat->End();
        startsOnBeat = from == start || (beat->IsSimple() && from == beat->Middle());
    }
    const auto endsOnBeat = [&](int position) {
        if (!beat) return false;
        // A copy moves on, so that the beat at the start of the note stays available.
        BeatIterator there = *beat;
        there.AdvanceTo(position);
        return position == there.Start() || (there.IsSimple() && position == there.Middle());
    };

    NoteValue best{0, 0};
    for (int code = 1; 1 << code < longest; ++code) {
        const int half = 1 << (code - 1);
        for (int dots = 0; dots <= 1; ++dots) {
            const int pieceEnd = from + (dots ? 3 * half : 2 * half);
            if (pieceEnd > to) return best;
            if (pieceEnd <= end) {
                // Counted in halves of the value, a start at 3 of 4 would cross the boundary at 4,
                // and a dotted one at 6 of 8 would cross 8. Without a meter and with length 1024,
                // a note from 384 therefore first gets 128, up to 512.
                const int count = (from - start) / half;
                const bool fits =
                    (from - start) % half == 0 && count % 4 != 3 && !(dots && count % 8 == 6);
                if (!fits) return best;
                best = {code, dots};
            } else if (!startsOnBeat) {
                return best;
            } else if (endsOnBeat(pieceEnd)) {
                best = {code, dots};
            }
        }
    }
    return best;
}

std::vector<RhythmNotation::Piece> RhythmNotation::SplitNote(int from, int to) const {
    std::vector<Piece> pieces;
    while (from < to) {
        pieces.push_back({from, ChooseNote(from, to)});
        // The next piece starts where this one ends, so the pieces join without gaps.
        from = pieces.back().GetEnd();
    }
    return pieces;
}
