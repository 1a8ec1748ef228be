/*
 * Does the arithmetic of passages: a sorted set of stave numbers, and a first and a last position
 * that both belong to the passage. kBarStart and kBarEnd stand for the edges of a bar whatever its
 * length, and ConcretePosition turns them into numbers where distances are needed. SetToItem,
 * UniteWithItem and ExtendToItem fit a range to objects of the score. Resolved measures its
 * length, and MovedTo uses that to lay a passage of the same length somewhere else.
 */
#include "score/selection/selection_range.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kSystemStave = Music::kSystemStaveNumber;

// The system stave is in every part. Other numbers are checked against the number of staves first,
// since a range may outlive a stave and GetStaveAt must not be asked for a missing one.
bool IsStaveShown(int stave, const Music& music, const PartSelection& part) {
    if (stave == kSystemStave) return true;
    return stave < music.GetNumStaves() &&
           music.GetParts().IsStaveInPart(part.part, music.GetStaveAt(stave));
}

// The positions that an item covers in its bar; without an item, the bar's.
struct ItemExtent {
    int16_t start = kBarStart;
    int16_t end = kBarEnd;

    ItemExtent(const Item* item, const Bar& bar) {
        // A bar rest covers its bar from edge to edge, as if the bar itself were meant.
        if (!item || item->TypeId() == TypeCode::BarRest) return;
        start = end = item->Position();
        const auto* chord = As<NoteRest>(item);
        if (!chord) return;
        // The end is the last position that the note fills: a note at 256 whose successor is at
        // 512 covers 256 to 511. For a grace note at 256 that ends at 256, this would give 255, so
        // the end is kept from falling before the start.
        const int next = bar.GetNoteRestEnd(*chord);
        end = static_cast<int16_t>(std::max<int>(next - 1, start)); // grace notes take no time
    }
};

int StaveNumberOf(const Bar& bar) {
    return bar.GetStave().GetMusic().GetStaveNumber(bar.GetStave());
}

// The end is the last position inside the bar, not its length: 1023 in a bar of 1024.
int16_t ConcretePosition(const Music& music, int bar, int16_t sr) {
    if (sr == kBarStart) return 0;
    return sr == kBarEnd ? static_cast<int16_t>(music.GetBarLength(bar) - 1) : sr;
}

int32_t AbsolutePosition(const Music& music, int bar, int16_t sr) {
    return music.GetBarStartPosition(bar) + ConcretePosition(music, bar, sr);
}

} // namespace

// The search needs the numbers in ascending order. SetStaves and Add keep them so; whatever else
// fills the set has to do the same.
bool StaveSet::Contains(int stave) const {
    return std::binary_search(staves_.begin(), staves_.end(), stave);
}

void StaveSet::SetStaves(int first, int last) {
    staves_.clear();
    // A last below first gives the first alone: 4 and 2 make just 4.
    for (int stave = first; stave <= std::max(first, last); ++stave)
        staves_.push_back(stave);
}

void StaveSet::Add(int stave) {
    // The first stave that is not below the new one marks its place: 3 goes into 1, 4 before the
    // 4. If that stave is the new one itself, nothing is added, so no number occurs twice.
    const auto place = std::lower_bound(staves_.begin(), staves_.end(), stave);
    if (place == staves_.end() || *place != stave) staves_.insert(place, stave);
}

void StaveSet::Remove(int stave) {
    std::erase(staves_, stave);
}

SelectionRange::SelectionRange(int firstStave, int startBar, int startSr, int lastStave, int endBar,
                               int endSr)
    : startBar_(static_cast<int16_t>(startBar)), startSr_(static_cast<int16_t>(startSr)),
      endBar_(static_cast<int16_t>(endBar)), endSr_(static_cast<int16_t>(endSr)) {
    staves_.SetStaves(firstStave, lastStave);
}

SelectionRange::SelectionRange(const Music& music, int bar)
    : SelectionRange(kSystemStave, bar, kBarStart, music.GetNumStaves() - 1, bar, kBarEnd) {
    extent_ = Extent::WholeBars;
}

SelectionRange SelectionRange::OfItem(const Item& item, const Bar& bar) {
    SelectionRange range;
    range.SetToItem(&item, bar);
    return range;
}

// An empty passage: its end lies one position before its start, so ContainsPosition finds nothing
// in it.
SelectionRange SelectionRange::Before(int stave, int bar, int16_t position) {
    return SelectionRange(stave, bar, position, stave, bar, position - 1);
}

void SelectionRange::SetStart(int bar, int16_t sr) {
    startBar_ = static_cast<int16_t>(bar);
    startSr_ = sr;
}

void SelectionRange::SetEnd(int bar, int16_t sr) {
    endBar_ = static_cast<int16_t>(bar);
    endSr_ = sr;
}

// Positions count only in the first and the last bar. From 512 in bar 2 to 255 in bar 4, all of
// bar 3 belongs to the passage.
bool SelectionRange::ContainsPosition(int bar, int16_t sr) const {
    if (bar < startBar_ || bar > endBar_) return false;
    return (bar != startBar_ || sr >= startSr_) && (bar != endBar_ || sr <= endSr_);
}

void SelectionRange::AddStave(int stave, bool contiguous) {
    // A contiguous addition fills the gap as well: 5 added to 1 and 2 gives 1 to 5.
    if (staves_.IsEmpty() || !contiguous) return staves_.Add(stave);
    staves_.SetStaves(std::min(staves_.First(), stave), std::max(staves_.Last(), stave));
}

// The system stave goes too, because it stands for a passage over all staves: MovedTo would
// otherwise put the staves that are left on every stave.
void SelectionRange::RemoveStave(int stave) {
    if (!staves_.Contains(stave)) return;
    staves_.Remove(stave);
    staves_.Remove(kSystemStave);
}

void SelectionRange::SelectAll(const Music& music) {
    SetStart(1, kBarStart);
    SetEnd(music.GetNumBars(), kBarEnd);
    extent_ = Extent::WholeScore;
    staves_.SetStaves(kSystemStave, music.GetNumStaves() - 1);
}

bool SelectionRange::CoversAllBars(const Music& music) const {
    // A range made by SelectAll answers true by its extent, even if the number of bars has changed
    // since.
    return extent_ == Extent::WholeScore || (startBar_ == 1 && endBar_ == music.GetNumBars());
}

bool SelectionRange::ContainsStave(int stave, const Music& music, const PartSelection& part) const {
    return staves_.Contains(stave) && IsStaveShown(stave, music, part);
}

int SelectionRange::CountStaves(const Music& music, const PartSelection& part) const {
    if (part.part == kFullScore) return staves_.Count();
    return static_cast<int>(std::count_if(staves_.begin(), staves_.end(), [&](int stave) {
        return IsStaveShown(stave, music, part);
    }));
}

// Also 0 when the part shows none of the staves.
int SelectionRange::LastStave(const Music& music, const PartSelection& part) const {
    const StaveSet shown = FilteredStaves(music, part);
    return shown.IsEmpty() ? 0 : shown.Last();
}

StaveSet SelectionRange::FilteredStaves(const Music& music, const PartSelection& part) const {
    StaveSet shown;
    for (int stave : staves_)
        if (IsStaveShown(stave, music, part)) shown.Add(stave);
    return shown;
}

// Bar 0 is the place before the first real bar: nothing starts there.
void SelectionRange::NormaliseStart() {
    if (startBar_ == 0) SetStart(1, kBarStart);
}

void SelectionRange::SetToItem(const Item* item, const Bar& bar) {
    const ItemExtent extent(item, bar);
    SetStart(bar.GetIndex(), extent.start);
    SetEnd(bar.GetIndex(), extent.end);
    staves_.Clear();
    staves_.Add(StaveNumberOf(bar));
    NormaliseStart();
}

void SelectionRange::UniteWithItem(const Item* item, const Bar& bar) {
    const ItemExtent extent(item, bar);
    const int index = bar.GetIndex();
    // A bar before the range brings its own start position, even a later one than startSr_;
    // positions can be compared only within the same bar. That relies on kBarStart being no
    // higher, and kBarEnd no lower, than the positions between them.
    if (index < startBar_)
        SetStart(index, extent.start);
    else if (index == startBar_)
        startSr_ = std::min(startSr_, extent.start);
    if (index > endBar_)
        SetEnd(index, extent.end);
    else if (index == endBar_)
        endSr_ = std::max(endSr_, extent.end);
    AddStave(StaveNumberOf(bar), true);
    NormaliseStart();
}

// Moves one edge in time, where UniteWithItem only ever grows the range. So a passage can shrink:
// with bars 2 to 9 and an item in bar 4, the start is nearer (2 bars against 5) and moves to bar
// 4.
void SelectionRange::ExtendToItem(const Item* item, const Bar& bar) {
    const ItemExtent extent(item, bar);
    const int index = bar.GetIndex();
    // Within a single bar both distances in bars are 0 and could not tell the edges apart, so
    // positions decide. For a whole bar of 1024 and a note from 256 to 511, the start is 256 away
    // and the end 512, so the start moves.
    const bool isInOnlyBar = item && index == startBar_ && index == endBar_;
    const auto distance = [&](int16_t a, int16_t b) {
        const Music& music = bar.GetStave().GetMusic();
        return std::abs(ConcretePosition(music, index, a) - ConcretePosition(music, index, b));
    };
    const bool startIsNearer = isInOnlyBar
                                   ? distance(extent.start, startSr_) < distance(extent.end, endSr_)
                                   : std::abs(index - startBar_) < std::abs(index - endBar_);
    if (startIsNearer)
        SetStart(index, extent.start);
    else
        SetEnd(index, extent.end);

    const int stave = StaveNumberOf(bar);
    int first = staves_.IsEmpty() ? stave : staves_.First();
    int last = staves_.IsEmpty() ? stave : staves_.Last();
    (std::abs(stave - first) < std::abs(stave - last) ? first : last) = stave;
    staves_.SetStaves(first, last);
    NormaliseStart();
}

SelectionRange SelectionRange::Resolved(const Music& music) const {
    SelectionRange resolved = *this;
    resolved.startSr_ = ConcretePosition(music, startBar_, startSr_);
    resolved.endSr_ = ConcretePosition(music, endBar_, endSr_);
    // The distance from the first to the last position, thus one less than the time covered: 1023
    // for a whole bar of 1024.
    resolved.safeLength_ = AbsolutePosition(music, endBar_, resolved.endSr_) -
                           AbsolutePosition(music, startBar_, resolved.startSr_);
    return resolved;
}

SelectionRange SelectionRange::MovedTo(const Music& music, int stave, int bar, int16_t sr) const {
    SelectionRange moved;
    moved.extent_ = extent_;
    // With the system stave the passage goes on all staves, whatever stave was asked for.
    if (ContainsSystemStave()) {
        moved.staves_.SetStaves(kSystemStave, music.GetNumStaves() - 1);
    } else {
        // Staves keep their distance from the first one, and those that would fall below the last
        // stave are dropped. Moved to stave 4, the staves 2, 3 and 5 become 4, 5 and 7, and 7 is
        // left out if the numbers end at 6.
        for (int own : staves_)
            if (const int to = stave + own - staves_.First(); to < music.GetNumStaves())
                moved.staves_.Add(to);
    }

    // A length that Resolved has stored goes first: it still holds when the bars that it was
    // measured in have changed.
    const int32_t length = safeLength_ >= 0 ? safeLength_ : Resolved(music).safeLength_;
    const int32_t end = AbsolutePosition(music, bar, sr) + length;
    const int lastBar = music.GetNumBars();
    moved.SetStart(bar, sr);
    // Reaches to the end of the score for now, which is the answer if the music is too short for
    // the whole length.
    moved.SetEnd(lastBar, kBarEnd);
    if (end >= music.GetBarStartPosition(lastBar) + music.GetBarLength(lastBar)) return moved;

    const BarPlace place = music.PositionToBar(end);
    // The last position of a bar becomes kBarEnd again, so that the passage still ends with the
    // bar if its length changes. In bars of 1024, a length of 1023 from 512 in bar 3 ends at 511
    // in bar 4 and stays a plain position.
    const bool isBarEnd = place.position >= music.GetBarLength(place.bar) - 1;
    moved.SetEnd(place.bar, isBarEnd ? kBarEnd : place.position);
    return moved;
}

// First and last stave and the vertical range are derived from the set and written beside it; Read
// skips over them and takes the staves from StaveNumbers alone.
void SelectionRange::Write(ScoreOutStream& stream) const {
    stream.Int32(u"StartStave", staves_.IsEmpty() ? 0 : staves_.First());
    stream.Int16(u"StartBar", startBar_);
    stream.Int16(u"StartSr", startSr_);
    stream.Int32(u"EndStave", staves_.IsEmpty() ? 0 : staves_.Last());
    stream.Int16(u"EndBar", endBar_);
    stream.Int16(u"EndSr", endSr_);
    stream.Int32(u"VerticalRange", ContainsSystemStave());
    stream.Int32(u"HorizontalRange", extent_);
    stream.Int32(u"SafeLength", safeLength_);
    stream.List(u"StaveNumbers", staves_, [&](int stave) { stream.WriteInt32(stave); });
}

void SelectionRange::Read(ScoreInStream& stream) {
    int32_t unused = 0; // told by the staves
    stream.Int32(u"StartStave", unused);
    stream.Int16(u"StartBar", startBar_);
    stream.Int16(u"StartSr", startSr_);
    stream.Int32(u"EndStave", unused);
    stream.Int16(u"EndBar", endBar_);
    stream.Int16(u"EndSr", endSr_);
    stream.Int32(u"VerticalRange", unused);
    stream.Int32(u"HorizontalRange", extent_);
    stream.Int32(u"SafeLength", safeLength_);
    // Emptied first, or the old staves would stay among the new. Add sorts them in, so the list
    // may come in any order and with repeats.
    staves_.Clear();
    stream.List(u"StaveNumbers", [&](int32_t) { staves_.Add(stream.ReadInt32()); });
}
