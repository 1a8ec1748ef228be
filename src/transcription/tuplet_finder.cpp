/*
 * Looks for tuplets in one voice of a bar, in one of two ways that FindIn chooses. For played
 * notes it goes through the bar from left to right, takes the best tuplet that FindBest has for
 * each start, and keeps it only where plain readings score no better. For exact notes FindWritten
 * tries stretches in a fixed order of preference, and what is taken first keeps out what overlaps
 * it. Judge gives played notes a score and needs them sorted by start, while IsWrittenAs answers
 * yes or no.
 */
#include "transcription/tuplet_finder.h"

#include "score/bars/bar_position.h"
#include "score/options/renotation_options.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdlib>
#include <set>

namespace {

// Lower than any real score. Test for it before adding anything: a negative roundness on top of
// INT_MIN would overflow.
constexpr int kImpossible = INT_MIN;
constexpr int kStep = 64; // tuplets begin and end on semiquavers
constexpr int32_t kLongest = 16383;

struct Ratio {
    int left;
    int right;
};
// The order counts: on equal scores FindBest keeps the earlier ratio, and FindWritten gives a
// stretch to the first that fits.
constexpr Ratio kRatios[] = {{3, 2}, {5, 4}, {6, 4}, {7, 4}, {9, 8}};

// How round a place is: 0 for whole notes, -1 for half notes, and so on.
int GetRoundness(int position) {
    constexpr int kWholeNoteBits = 10;
    // 256 gives 8 - 10 = -2, and so does 768, which is 3 * 256. Zero needs its own case, as its 32
    // zero bits would make it rounder than any other place.
    return position == 0 ? 0 : std::countr_zero(static_cast<unsigned>(position)) - kWholeNoteBits;
}

// Two notes of a simple triplet, a crotchet and a quaver, fill three slots.
bool IsPairInTriplet(const Ratio& ratio, unsigned filled) {
    return ratio.left == 3 && (filled == 0b101 || filled == 0b110 || filled == 0b011);
}

} // namespace

// Averages how round and how near the places of the notes are, then adds a little for each note.
// Higher is better. A tuplet without notes is impossible, but a plain stretch without any gets 0,
// which still beats a tuplet with a negative score.
int TupletFinder::Judge(const Reading& reading, int tolerance) const {
    constexpr int kRoundness = 10;
    constexpr int kDistance = 4;
    constexpr int kTooLong = 40;
    constexpr int kNotes = 5;
    constexpr int kMissing = 50;
    const Ratio ratio{reading.left, reading.right};
    const bool isTuplet = ratio.left > 1;
    const TupletComplexity setting =
        isTuplet ? options_.tuplets[ratio.left] : TupletComplexity::Complex;
    const int unit = reading.length / ratio.right;
    // Places are counted in written time: a triplet over 256 has a unit of 128 and a written
    // length of 384, with slots at 0, 128 and 256.
    const int written = reading.length * ratio.left / ratio.right;

    int64_t sum = 0;
    int count = 0;
    unsigned filled = 0;
    // The window opens and closes `tolerance` early, so a note just before the stretch counts as
    // its first, and one just before its end is left out.
    auto note = std::ranges::lower_bound(notes_, reading.start - tolerance, {}, &PlayedNote::start);
    for (; note != notes_.end() && note->start <= reading.start + reading.length - tolerance;
         ++note) {
        const int grid = note->isEnded ? timing_.GetGridFor(note->length) : std::min(unit, 128);
        const int offset = note->start - reading.start;
        // In a triplet over 256, a note at 90 is written at 135, which a grid of 64 moves to 128.
        // Back in time that is 257 / 3 = 85, so the note is 5 late: 5 * 16 / 64 = 1 sixteenth of
        // the grid, which costs 4.
        const int place = SnapToGrid(offset * ratio.left / ratio.right, grid);
        if (place > written) break;
        if (place < 0) continue;
        const int there = (place * ratio.right + ratio.left / 2) / ratio.left;
        const int64_t distance = (offset - there) * 16 / std::max(grid, 1);
        sum += kRoundness * GetRoundness(place) - kDistance * distance * distance;
        if (note->isEnded && note->GetEnd() > reading.start + reading.length * 3 / 2)
            sum -= kTooLong;
        ++count;
        if (!isTuplet) continue;
        // Notes of a chord set the same bit. Places between slots, such as 64 with a unit of 128,
        // are for complex tuplets only.
        if (place % unit == 0)
            filled |= 1U << (place / unit);
        else if (setting != TupletComplexity::Complex)
            return kImpossible;
    }
    if (count == 0) return isTuplet ? kImpossible : 0;
    int score =
        static_cast<int>(std::clamp<int64_t>(sum / count, -1'000'000, 1'000'000)) + kNotes * count;
    if (!isTuplet) return score;

    const bool isSimple = setting == TupletComplexity::Simple;
    // The mask drops bit 3, which a note placed on the very end of the triplet sets.
    if (isSimple && IsPairInTriplet(ratio, filled & 0b111)) return score - kMissing;
    for (int slot = 0; slot < ratio.left; ++slot) {
        if (filled >> slot & 1) continue;
        if (isSimple && slot > 0) return kImpossible;
        score -= kMissing;
    }
    return score;
}

// What stands exactly in time was not played: no tuplet is meant.
bool TupletFinder::IsWrittenPlainly(const Reading& reading) const {
    const int grid = timing_.GetGrid();
    // Only notes that start inside are asked, so a stretch without any is plain too.
    return std::ranges::all_of(notes_, [&](const PlayedNote& note) {
        const int offset = note.start - reading.start;
        return offset < 0 || offset >= reading.length ||
               std::abs(offset - SnapToGrid(offset, grid)) <= kRounding;
    });
}

// `best` comes in as the score to beat and goes out as that of the result. A length of 0 means
// that nothing beat it.
TupletFinder::Reading TupletFinder::FindBest(int32_t barStart, int32_t start, int32_t barEnd,
                                             int& best) const {
    const int grid = timing_.GetGrid();
    Reading found{start, 0};
    for (int32_t length = kStep; length <= std::min(barEnd - start, kLongest); length *= 2) {
        // Within a beat nobody counts one that goes over its middle.
        const int32_t step = length < kQuarterNote ? length : length / 2;
        // Each step divides the next, so a start that fails here fails for all longer lengths. At
        // 128 into the bar, 256 is still tried, but 512 would need a multiple of 256.
        if ((start - barStart) % step != 0) break;
        for (const Ratio& ratio : kRatios) {
            if (length < ratio.right * grid ||
                options_.tuplets[ratio.left] == TupletComplexity::None)
                continue;
            const Reading reading{start, length, ratio.left, ratio.right};
            const int fit = Judge(reading, grid / 2);
            if (fit == kImpossible) continue;
            // All readings here share the start, so this only matters against the plain ones in
            // FindIn: a tuplet that begins 64 into the bar is 4 behind.
            const int score = fit + GetRoundness(start - barStart);
            if (score <= best) continue;
            best = score;
            found = reading;
        }
    }
    return found;
}

// Whether all notes begin at a step of the tuplet, or halfway between two of a triplet, and one of
// them where nothing else has a place. Rests tell that, too, by the ends of the notes before them.
bool TupletFinder::IsWrittenAs(const Reading& reading, bool isClosed) const {
    constexpr int kDemisemiquaver = 32;
    const int steps = reading.left == 3 ? 2 * reading.left : reading.left;
    const int32_t end = reading.start + reading.length;
    const auto isInside = [&](int32_t position) {
        return reading.start < position && position < end;
    };
    const auto isStep = [&](int32_t position) {
        const int offset = position - reading.start;
        // Rounds to the nearest step. A triplet over 256 has six: 85 is step (510 + 128) / 256 =
        // 2, which stands at 512 / 6 = 85.
        const int step = (offset * steps + reading.length / 2) / reading.length;
        return !isInside(position) || std::abs(offset - step * reading.length / steps) <= kRounding;
    };
    // There, 85 tells, as the nearest demisemiquaver is at 96, but 128 does not, being a plain
    // place as well.
    const auto isOnlyThere = [&](int32_t position) {
        const int offset = position - reading.start;
        return isInside(position) &&
               std::abs(offset - SnapToGrid(offset, kDemisemiquaver)) > kRounding;
    };
    const auto soundsOver = [](const PlayedNote& note, int32_t position) {
        return note.start < position - kRounding && note.GetEnd(INT32_MAX) > position + kRounding;
    };
    std::set<int32_t> tellingStarts;
    bool beginsWithNote = false;
    bool tellEnds = false;
    bool areEndsSteps = true;
    for (const PlayedNote& note : notes_) {
        const int32_t noteEnd = note.GetEnd(end);
        if (!isStep(note.start)) return false;
        if (isClosed && (soundsOver(note, reading.start) || soundsOver(note, end))) return false;
        if (isOnlyThere(note.start)) tellingStarts.insert(note.start);
        beginsWithNote |= std::abs(note.start - reading.start) <= kRounding;
        tellEnds |= isOnlyThere(noteEnd);
        areEndsSteps &= isStep(noteEnd);
    }
    // Within half a beat, one note beside a rest is of a triplet of the whole beat.
    const bool isWholeBeat = reading.length >= kQuarterNote;
    const size_t needed = isWholeBeat || beginsWithNote ? 1 : 2;
    return tellingStarts.size() >= needed || (isWholeBeat && tellEnds && areEndsSteps);
}

bool TupletFinder::IsFilled(const Reading& reading) const {
    std::set<int32_t> starts;
    for (const PlayedNote& note : notes_)
        if (note.start >= reading.start && note.start < reading.start + reading.length)
            starts.insert(note.start);
    return std::ssize(starts) == reading.left;
}

// Six equal notes of a beat are one tuplet, and then short ones come first. Notes are tied into a
// tuplet, or out of it, only where there is no other way, and then most likely over beats.
HeardTuplets TupletFinder::FindWritten(int32_t barStart, int32_t barEnd) const {
    struct Stretch {
        int length;
        int step; // where it can begin
        bool isClosed;
    };
    // Closed stretches go first. Those of 256 off the beat wait for the longer closed ones, so
    // that they cannot take notes from these.
    constexpr Stretch kStretches[] = {{128, 128, true},  {256, 256, true},  {512, 256, true},
                                      {1024, 512, true}, {256, 128, true},  {256, 256, false},
                                      {512, 256, false}, {128, 128, false}, {1024, 512, false}};
    HeardTuplets tuplets;
    const auto isFree = [&](const Reading& reading) {
        return std::ranges::none_of(tuplets, [&](const HeardTuplet& other) {
            return other.start < reading.start + reading.length && reading.start < other.GetEnd();
        });
    };
    const auto find = [&](const Stretch& stretch, const Ratio& ratio, bool isFilled) {
        if (options_.tuplets[ratio.left] == TupletComplexity::None) return;
        for (int32_t start = barStart; start + stretch.length <= barEnd; start += stretch.step) {
            const Reading reading{start, stretch.length, ratio.left, ratio.right};
            if (isFree(reading) && IsWrittenAs(reading, stretch.isClosed) &&
                (!isFilled || IsFilled(reading)))
                tuplets.push_back({start, stretch.length, ratio.left, ratio.right});
        }
    };
    constexpr Ratio kSextuplet{6, 4};
    // Six even notes, at 0, 42, 85, 128, 170 and 213, would also pass as a triplet in each half of
    // the beat, so this has to run before the stretches of 128.
    find({kQuarterNote, kQuarterNote, true}, kSextuplet, true);
    for (const Stretch& stretch : kStretches)
        for (const Ratio& ratio : kRatios)
            find(stretch, ratio, false);
    std::ranges::sort(tuplets, {}, &HeardTuplet::start);
    return tuplets;
}

HeardTuplets TupletFinder::FindIn(int32_t barStart, int32_t barEnd) const {
    if (timing_.IsExact()) return FindWritten(barStart, barEnd);
    HeardTuplets tuplets;
    for (int32_t start = barStart; start <= barEnd - kStep;) {
        int best = kImpossible;
        const Reading found = FindBest(barStart, start, barEnd, best);
        // The tuplet has to hold against the whole stretch read plainly and against its first half
        // alone. On equal scores it stays.
        const bool isPlain = found.length == 0 || IsWrittenPlainly(found) ||
                             Judge({start, found.length}, found.length / 8) > best ||
                             Judge({start, found.length / 2}, found.length / 16) > best;
        if (isPlain) {
            start += kStep;
            continue;
        }
        // Running triplets are written beat by beat.
        const bool isPair = found.left == 6 && found.length > kQuarterNote;
        const int parts = isPair ? 2 : 1;
        // 6:4 over 512 becomes two of 3:2 over 256.
        for (int i = 0; i < parts; ++i)
            tuplets.push_back({start + i * found.length / parts, found.length / parts,
                               found.left / parts, found.right / parts});
        // Going on behind the tuplet keeps the list sorted and free of overlaps.
        start += found.length;
    }
    return tuplets;
}
