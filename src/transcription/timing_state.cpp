#include "transcription/timing_state.h"

#include "score/music.h"
#include "score/options/renotation_options.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace {

constexpr int kCoarsestGrid = 128;
constexpr int kShortest = 24; // notes are not taken for shorter than that

// What a grid is of a note's length, by flexibility.
struct Fraction {
    int numerator;
    int denominator;
};
constexpr Fraction kGridOfLength[] = {{1, 4}, {5, 9}, {4, 7}, {3, 5}};

const HeardTuplet* FindTuplet(const HeardTuplets& tuplets, int32_t position) {
    const auto next = std::ranges::upper_bound(tuplets, position, {}, &HeardTuplet::start);
    if (next == tuplets.begin()) return nullptr;
    const HeardTuplet& last = *std::prev(next);
    return last.Contains(position) ? &last : nullptr;
}

} // namespace

// Times in positions: what fingers do at once, and how exactly they let go.
struct TimingState::Tolerance {
    explicit Tolerance(float tempo) {
        constexpr float kTogether = 0.2F; // seconds
        constexpr float kTouching = 0.05F;
        const float unitsPerSecond = tempo * 256 / 60;
        together = static_cast<int32_t>(unitsPerSecond * kTogether);
        touching = static_cast<int32_t>(unitsPerSecond * kTouching);
    }

    int32_t together;
    int32_t touching;
};

struct TimingState::Place {
    int32_t barStart;
    int offset;
};

TimingState::TimingState(const Music& music) : music_(music), options_(GetRenotationOptions()) {
    SetFlexibility(options_.flexibility);
}

void TimingState::SetFlexibility(int index) {
    flexibility_ = std::clamp(index, 0, static_cast<int>(std::size(kGridOfLength)) - 1);
}

int TimingState::GetGridFor(int32_t length) const {
    if (!options_.adjustRhythms) return options_.GetGrid();
    const Fraction part = kGridOfLength[flexibility_];
    const uint64_t most =
        uint64_t{static_cast<uint32_t>(std::max(length, 0))} * part.numerator / part.denominator;
    return std::min(std::max(static_cast<int>(std::bit_floor(most)), options_.GetGrid()),
                    kCoarsestGrid);
}

int SnapToGrid(int offset, int grid) {
    return grid > 0 ? grid * ((offset + grid / 2) / grid) : offset;
}

int32_t SnapToGrid(int32_t position, int grid, const HeardTuplet& tuplet) {
    const int written = SnapToGrid(tuplet.ToWritten(position - tuplet.start), grid);
    return std::clamp(tuplet.start + tuplet.ToTime(written), tuplet.start, tuplet.GetEnd());
}

// --- What belongs together --------------------------------------------------------------------

void TimingState::AlignLaterNotes(PlayedNotes& notes, size_t index, int32_t limit) const {
    const Tolerance tolerance(tempo_);
    PlayedNote& earlier = notes[index];
    for (size_t i = index + 1; i < notes.size() && notes[i].start <= limit; ++i) {
        PlayedNote& later = notes[i];
        const int32_t lengthA = earlier.GetEnd(limit) - earlier.start;
        const int32_t lengthB = later.GetEnd(limit) - later.start;
        int32_t overlap = std::min(lengthA, lengthB);
        if (earlier.isEnded != later.isEnded) overlap = earlier.isEnded ? lengthA : lengthB;
        overlap = std::max(overlap, kShortest);

        const int32_t distance = later.start - earlier.start;
        if (distance <= std::min(tolerance.together, overlap / 4)) {
            if (!later.isStartQuantised && distance > 0) {
                later.start = earlier.start;
                later.shift += distance;
                if (later.isEnded) later.length += distance;
            }
        } else if (earlier.isEnded && std::abs(later.start - earlier.GetEnd()) <=
                                          std::min(tolerance.touching, overlap / 4)) {
            // The end gives way: starts tell the rhythm.
            earlier.length = distance;
        }
        if (later.start > (earlier.isEnded ? earlier.GetEnd() : earlier.start) + tolerance.together)
            return;
        if (!earlier.isEnded || !later.isEnded) continue;
        const int32_t gap = earlier.GetEnd() - later.GetEnd();
        if (std::abs(gap) <= std::min(tolerance.together, overlap / 3) && later.length + gap > 0)
            later.length += gap;
    }
}

void TimingState::AlignOnsets(PlayedNotes& notes, int32_t limit) const {
    for (size_t i = 0; i < notes.size() && notes[i].start <= limit; ++i)
        AlignLaterNotes(notes, i, limit);
    std::ranges::stable_sort(notes, StartsEarlier);
}

bool TimingState::IsLegato(int32_t start, int32_t end, int32_t next) const {
    if (!options_.adjustRhythms || end == next || next <= start) return false;
    const float part = static_cast<float>(end - start) / static_cast<float>(next - start);
    const int32_t gap = next - end;
    if (gap > 0) return gap < options_.GetGrid() || (gap < 256 && part >= 0.55F);
    return -gap < options_.GetGrid() || (part <= 1.5F && -gap < 128);
}

void TimingState::AlignEnds(PlayedNotes& notes, int32_t limit, Legato legato) const {
    for (size_t first = 0; first < notes.size();) {
        const int32_t start = notes[first].start;
        size_t behind = first;
        int64_t ends = 0;
        int ended = 0;
        for (; behind < notes.size() && notes[behind].start == start; ++behind) {
            if (!notes[behind].isEnded) continue;
            ends += notes[behind].GetEnd();
            ++ended;
        }
        const int32_t next = behind < notes.size() ? std::min(notes[behind].start, limit) : limit;
        if (ended > 0 && next > start &&
            (legato == Legato::Forced || IsLegato(start, static_cast<int32_t>(ends / ended), next)))
            for (size_t i = first; i < behind; ++i)
                if (notes[i].isEnded) notes[i].length = next - start;
        first = behind;
    }
}

// --- The grid ---------------------------------------------------------------------------------

// What ends on a barline ends in the bar before.
TimingState::Place TimingState::FindPlace(int32_t position, bool isEnd) const {
    const BarPlace place = music_.PositionToBar(position);
    if (!isEnd || place.position != 0 || place.bar <= 1) {
        const int32_t barStart = music_.GetBarStartPosition(place.bar);
        return {barStart, position - barStart};
    }
    const int32_t barStart = music_.GetBarStartPosition(place.bar - 1);
    return {barStart, position - barStart};
}

int32_t TimingState::QuantiseStart(const PlayedNote& note, const HeardTuplet* tuplet) const {
    const int grid = std::min(options_.GetGrid(), GetGridFor(note.length));
    if (tuplet) return SnapToGrid(note.start, grid, *tuplet);
    const Place place = FindPlace(note.start, false);
    return place.barStart + SnapToGrid(place.offset, grid);
}

int32_t TimingState::QuantiseEnd(const PlayedNote& note, const HeardTuplets& tuplets) const {
    const int32_t end = note.GetEnd();
    const int grid = GetGridFor(note.length);
    if (const HeardTuplet* const tuplet = FindTuplet(tuplets, end - 1))
        return SnapToGrid(end, grid, *tuplet);
    const Place place = FindPlace(end, true);
    return place.barStart + SnapToGrid(place.offset, grid);
}

void TimingState::Quantise(PlayedNotes& notes, const HeardTuplets& tuplets) {
    for (PlayedNote& note : notes) {
        const HeardTuplet* const tuplet = FindTuplet(tuplets, note.start);
        const int32_t start = note.isStartQuantised ? note.start : QuantiseStart(note, tuplet);
        if (note.isEnded) {
            const int grid = GetGridFor(note.length);
            int32_t end = QuantiseEnd(note, tuplets);
            if (end <= start && !note.isContinuation)
                end = tuplet ? SnapToGrid(start + grid, grid, *tuplet) : start + grid;
            note.length = std::max(end - start, 0);
        }
        note.shift += note.start - start;
        note.start = start;
        note.isStartQuantised = true;
    }
    std::erase_if(notes, [&](const PlayedNote& note) {
        const bool isGone = note.isContinuation && note.isEnded && note.length <= 0;
        if (isGone) removed_.push_back({note.start, note.playedLength, note.GetPitch()});
        return isGone;
    });
    std::ranges::stable_sort(notes, StartsEarlier);
}

void TimingState::ResetToPerformance(PlayedNotes& notes) {
    for (PlayedNote& note : notes) {
        note.length = note.playedLength;
        note.start += note.shift;
        note.shift = 0;
        note.isStartQuantised = false;
    }
    std::ranges::stable_sort(notes, StartsEarlier);
}
