#include "transcription/timing_state.h"

#include "score/bars/bar_position.h"
#include "score/music.h"
#include "score/options/renotation_options.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <span>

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

TimingState::TimingState(const Music& music, const RenotationOptions& options)
    : music_(music), options_(options), grid_(options_.GetGrid()) {
    SetFlexibility(options_.flexibility);
}

void TimingState::SetFlexibility(int index) {
    flexibility_ = std::clamp(index, 0, static_cast<int>(std::size(kGridOfLength)) - 1);
}

int TimingState::GetGridFor(int32_t length) const {
    if (!options_.adjustRhythms) return grid_;
    const Fraction part = kGridOfLength[flexibility_];
    const uint64_t most =
        uint64_t{static_cast<uint32_t>(std::max(length, 0))} * part.numerator / part.denominator;
    return std::min(std::max(static_cast<int>(std::bit_floor(most)), grid_), kCoarsestGrid);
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
        // The keys of a spread chord follow each other quickly. Half a step of the grid is meant.
        const int32_t step = later.GetPlayedStart() - notes[i - 1].GetPlayedStart();
        const bool isOfChord = step <= std::max(grid_ / 2 - 1, kShortest);
        // Nor are the fingers of a short chord exact.
        const int32_t spread = std::max(overlap / 4, grid_ / 4);
        if (isOfChord && distance <= std::min(tolerance.together, spread)) {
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
    if (gap > 0) return gap < grid_ || (gap < 256 && part >= 0.55F);
    return -gap < grid_ || (part <= 1.5F && -gap < 128);
}

// Without another note behind the barline, only a finger that comes up late is none that goes on.
bool TimingState::ReachesOver(const BarEnd& limit, int32_t end) const {
    if (isExact_) return end > limit.position;
    return !limit.hasNote && end - limit.position > grid_ * 3 / 4;
}

void TimingState::CloseGaps(PlayedNotes& notes, const BarEnd& limit) const {
    for (size_t i = 0; i < notes.size(); ++i) {
        PlayedNote& note = notes[i];
        if (!note.isEnded) continue;
        const auto next =
            std::ranges::find_if(notes.begin() + static_cast<ptrdiff_t>(i), notes.end(),
                                 [&](const PlayedNote& other) { return other.start > note.start; });
        const bool isLast = next == notes.end() || next->start >= limit.position;
        const int32_t end = isLast ? limit.position : next->start;
        if (isLast && ReachesOver(limit, note.GetEnd())) continue;
        // What lasts longer is tied, and rests in triplets were written there.
        if (isExact_ && (note.GetEnd() > end || note.isFollowed || !IsOnGrid(note.start) ||
                         !IsOnGrid(note.GetEnd()) || !IsOnGrid(end)))
            continue;
        if (IsLegato(note.start, note.GetEnd(), end)) note.length = end - note.start;
    }
}

// Of the lengths near by, the one that is easiest to read: a finger that leaves before a rest tells
// little. A silence of a crotchet is a rest.
int32_t TimingState::FindSimpleLength(int32_t length, int32_t most) const {
    constexpr float kTooShort = 1.08F; // as fingers mostly leave
    constexpr float kDotted = 0.15F;
    constexpr float kTied = 0.3F;
    constexpr float kRest = 0.15F;
    const int32_t whole = SnapToGrid(most, grid_);
    int32_t best = length;
    float leastTrouble = 1;
    const bool hasRest = most - length >= kQuarterNote;
    for (int32_t value = grid_; hasRest ? value < whole : value <= whole; value += grid_) {
        const int32_t odd = value >> std::countr_zero(static_cast<uint32_t>(value));
        const int32_t there = value == whole ? most : value;
        const float ratio = static_cast<float>(length) * kTooShort / static_cast<float>(there);
        const float writing = odd == 1 ? 0 : odd == 3 ? kDotted : kTied;
        const float trouble = std::abs(std::log2(ratio)) + writing + (value == whole ? 0 : kRest);
        if (trouble >= leastTrouble) continue;
        leastTrouble = trouble;
        best = there;
    }
    return best;
}

// A note that reaches the next one ends at a beat between them, if there is one over which nobody
// would tie it to get there.
int32_t TimingState::FindEndBefore(int32_t next, int32_t end) const {
    constexpr int kRounder = 4;   // times
    constexpr int32_t kLate = 16; // a finger that comes up late
    const int32_t barStart = music_.GetBarStartPosition(music_.PositionToBar(end).bar);
    const int32_t offset = SnapToGrid(next - barStart, grid_);
    if (offset <= 0) return next;
    const int32_t step = kRounder << std::countr_zero(static_cast<uint32_t>(offset));
    const int32_t beat = (end - kLate - barStart + step - 1) / step * step;
    return beat < offset ? barStart + beat : next;
}

// Where a chord was meant to end. The next one comes at `next`, or the barline, which is not null
// then. `touch` is how much of their lengths the notes before were held.
int32_t TimingState::FindEnd(int32_t start, int32_t end, int32_t next, const BarEnd* barline,
                             float touch) const {
    constexpr float kMostlyHeld = 0.8F;
    const int32_t length = end - start;
    const int32_t most = next - start;
    // Nothing is in its way at the barline: it can be meant to go on, or a rest to follow.
    const float held = static_cast<float>(length) / static_cast<float>(most);
    const bool isNear = !barline || (end > next ? !ReachesOver(*barline, end)
                                                : held > kMostlyHeld * std::min(touch, 1.0F));
    if (isNear && IsLegato(start, end, next)) return barline ? next : FindEndBefore(next, end);
    if (end >= next || !options_.adjustRhythms) return end;
    // A key that is only touched: nobody writes a semiquaver and a rest for each.
    constexpr int32_t kQuaver = 128;
    const int32_t simple = FindSimpleLength(length, most);
    const bool isStaccato = simple < kQuaver && most < kQuarterNote + grid_;
    return isStaccato ? next : start + simple;
}

void TimingState::AlignEnds(PlayedNotes& notes, const BarEnd& limit, Legato legato) const {
    float held = 0;
    int joined = 0;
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
        const bool isLast = behind == notes.size() || notes[behind].start >= limit.position;
        const int32_t next = isLast ? limit.position : notes[behind].start;
        if (ended > 0 && next > start) {
            const auto end = static_cast<int32_t>(ends / ended);
            const int32_t meant = legato == Legato::Forced
                                      ? next
                                      : FindEnd(start, end, next, isLast ? &limit : nullptr,
                                                joined > 0 ? held / static_cast<float>(joined) : 1);
            if (meant == next) {
                held += static_cast<float>(end - start) / static_cast<float>(next - start);
                ++joined;
            }
            for (PlayedNote& note : std::span(notes).subspan(first, behind - first))
                if (note.isEnded && meant != end) note.length = meant - start;
        }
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

bool TimingState::IsOnGrid(int32_t position) const {
    constexpr int kDemisemiquaver = 32;
    const int offset = FindPlace(position, false).offset;
    return std::abs(offset - SnapToGrid(offset, kDemisemiquaver)) <= kRounding;
}

// On the coarsest grid that has a line there, but for rounded times in files.
std::optional<int32_t> TimingState::FindWrittenPlace(int32_t position, bool isEnd,
                                                     const HeardTuplet* tuplet) const {
    constexpr int kFinest = 16;
    const Place place = FindPlace(position, isEnd);
    for (int grid = grid_; isExact_ && grid >= kFinest; grid /= 2) {
        const int32_t line = tuplet ? SnapToGrid(position, grid, *tuplet)
                                    : place.barStart + SnapToGrid(place.offset, grid);
        if (std::abs(line - position) <= kRounding) return line;
    }
    return std::nullopt;
}

int32_t TimingState::QuantiseStart(const PlayedNote& note, const HeardTuplet* tuplet) const {
    if (const auto written = FindWrittenPlace(note.start, false, tuplet)) return *written;
    const int grid = std::min(grid_, GetGridFor(note.length));
    if (tuplet) return SnapToGrid(note.start, grid, *tuplet);
    const Place place = FindPlace(note.start, false);
    // Long notes begin on beats rather than shortly before or behind them.
    const int beat = SnapToGrid(place.offset, kQuarterNote);
    const bool isLong = !note.isEnded || note.length >= kQuarterNote;
    const bool isNearBeat = std::abs(place.offset - beat) <= grid_ * 3 / 4;
    return place.barStart + (isLong && isNearBeat ? beat : SnapToGrid(place.offset, grid));
}

int32_t TimingState::QuantiseEnd(const PlayedNote& note, const HeardTuplets& tuplets) const {
    const int32_t end = note.GetEnd();
    if (const auto written = FindWrittenPlace(end, true, FindTuplet(tuplets, end - 1)))
        return *written;
    // Grace notes behind the barline can have cut it short: they are found with the next bar.
    if (isExact_ && FindPlace(end, true).barStart != FindPlace(note.start, false).barStart)
        return end;
    const int grid = GetGridFor(note.length);
    if (const HeardTuplet* const tuplet = FindTuplet(tuplets, end - 1)) {
        // Nobody writes a rest into its last note.
        const int32_t lastNote = tuplet->GetEnd() - tuplet->length / tuplet->left;
        const bool isLast = note.start + grid_ / 2 >= lastNote;
        return isLast ? tuplet->GetEnd() : SnapToGrid(end, grid, *tuplet);
    }
    const Place place = FindPlace(end, true);
    return place.barStart + SnapToGrid(place.offset, grid);
}

void TimingState::Quantise(PlayedNotes& notes, const HeardTuplets& tuplets) {
    std::vector<int32_t> starts;
    for (const PlayedNote& note : notes)
        starts.push_back(note.isStartQuantised
                             ? note.start
                             : QuantiseStart(note, FindTuplet(tuplets, note.start)));
    for (size_t i = 0; i < notes.size(); ++i) {
        PlayedNote& note = notes[i];
        const int32_t start = starts[i];
        if (note.isEnded) {
            const HeardTuplet* const tuplet = FindTuplet(tuplets, note.start);
            const int grid = GetGridFor(note.length);
            int32_t end = QuantiseEnd(note, tuplets);
            if (end <= start && !note.isContinuation)
                end = tuplet ? SnapToGrid(start + grid, grid, *tuplet) : start + grid;
            // What ended before another note began still does.
            const auto next =
                std::ranges::lower_bound(notes.begin() + static_cast<ptrdiff_t>(i) + 1, notes.end(),
                                         note.GetEnd(), {}, &PlayedNote::start);
            const int32_t limit =
                next == notes.end() ? end : starts[static_cast<size_t>(next - notes.begin())];
            if (limit > start) end = std::min(end, limit);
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
