/*
 * Keeps the widths of a bar as a row of gaps, one before each position, and changes them within
 * their limits. Each Spacing adjusts its solid and remembered widths when one of them or its gap
 * is set. SpacingList finds its entries by binary search, so positions have to ascend, which
 * IsSound can check after reading. DistributeWidth widens gaps through ScaleGaps and then lays
 * solid widths over them, while GetX works from the places that the layout has set.
 */
#include "score/bars/spacing.h"

#include "score/items/type_codes.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

// What an empty bar keeps free at its start.
constexpr int kEmptyBarAllowance = 40;
// The end marker stands behind every length that a bar can have.
constexpr int kLongestBar = kBarEnd - 1;

} // namespace

Spacing::Spacing(int gap, int position, int count, SpaceKind kind)
    : position_(static_cast<int16_t>(position)), count_(static_cast<int16_t>(count)) {
    // The position has to be set by now, as KeepsRoom reads it. With Note both remembered widths
    // become the gap; with Auto the note space stays 0.
    SetGapAndLastSpaces(gap, kind, false);
}

void Spacing::SetGapBefore(int gap) {
    if (KeepsRoom()) gap = std::max(gap, 1);
    // Solid widths that no longer fit shrink in proportion: with 40 and 50 in a gap of 100, a new
    // gap of 60 leaves 24 and 30. The old gap is the divisor, so it must not be replaced before
    // this is done.
    if (gap < solidAtStart_ + solidAtEnd_) {
        // A gap of 0 gives no proportion, so its solid widths become 0.
        const int scale = gapBefore_ > 0 ? gap : 0;
        const int divisor = std::max<int>(gapBefore_, 1);
        SetSolidAtStart(scale * solidAtStart_ / divisor);
        SetSolidAtEnd(scale * solidAtEnd_ / divisor);
    }
    gapBefore_ = static_cast<int16_t>(gap);
}

void Spacing::SetSolid(int16_t& solid, int width, int16_t otherSolid) {
    if (width == solid) return;
    // The auto space has to hold both solid widths and is only raised for them: 30 beside 20 lifts
    // an auto space of 40 to 50. The gap itself stays as it is.
    const int both = std::max(width + otherSolid, KeepsRoom() ? 1 : 0);
    lastAutoSpace_ = static_cast<int16_t>(std::max<int>(lastAutoSpace_, both));
    solid = static_cast<int16_t>(width);
}

// Keeps the note space within the auto space, whichever of them is set. From 50 and 60, a note
// space of 70 gives 70 and 70, but an auto space of 40 gives 40 and 40. Neither changes nothing.
void Spacing::SetLastSpaces(int space, SpaceKind kind, bool onlyRaise) {
    if (KeepsRoom()) space = std::max(space, 1);
    const auto value = static_cast<int16_t>(space);
    if (kind == SpaceKind::Note && (!onlyRaise || lastNoteSpace_ < value)) {
        lastNoteSpace_ = value;
        lastAutoSpace_ = std::max(lastAutoSpace_, value);
    }
    if (kind == SpaceKind::Auto && (!onlyRaise || lastAutoSpace_ < value)) {
        lastAutoSpace_ = value;
        lastNoteSpace_ = std::min(lastNoteSpace_, value);
    }
}

void Spacing::SetGapAndLastSpaces(int width, SpaceKind kind, bool onlyRaise) {
    // The gap takes the width even if it is smaller; onlyRaise protects just the remembered
    // widths.
    SetGapBefore(width);
    SetLastSpaces(width, kind, onlyRaise);
}

bool Spacing::operator==(const Spacing& other) const {
    return gapBefore_ == other.gapBefore_ && position_ == other.position_ &&
           count_ == other.count_ && solidAtStart_ == other.solidAtStart_ &&
           solidAtEnd_ == other.solidAtEnd_ && lastNoteSpace_ == other.lastNoteSpace_ &&
           lastAutoSpace_ == other.lastAutoSpace_;
}

void Spacing::Write(ScoreOutStream& stream) const {
    stream.BeginObject(TypeCode::Spacing);
    // Read takes the fields in this order, so a change here needs the same change there.
    stream.Int16(u"GapBefore", gapBefore_);
    stream.Int16(u"Sr", position_);
    stream.Int16(u"Count", count_);
    stream.SizedSection([&] {
        stream.Int16(u"SolidAtStart", solidAtStart_);
        stream.Int16(u"SolidAtEnd", solidAtEnd_);
        stream.Int16(u"LastNoteSpace", lastNoteSpace_);
        stream.Int16(u"LastAutoSpace", lastAutoSpace_);
    });
    stream.EndObject();
}

void Spacing::Read(ScoreInStream& stream) {
    stream.BeginObject(TypeCode::Spacing);
    stream.Int16(u"GapBefore", gapBefore_);
    stream.Int16(u"Sr", position_);
    stream.Int16(u"Count", count_);
    stream.SizedSection([&] {
        // Solid widths are read from 10.6 on and remembered spaces from 10.16 on. What is not read
        // keeps its value.
        if (!stream.IsFrom(10, 6)) return;
        stream.Int16(u"SolidAtStart", solidAtStart_);
        stream.Int16(u"SolidAtEnd", solidAtEnd_);
        if (!stream.IsFrom(10, 16)) return;
        stream.Int16(u"LastNoteSpace", lastNoteSpace_);
        stream.Int16(u"LastAutoSpace", lastAutoSpace_);
    });
    stream.EndObject();
    // Or nothing in the oldest systems would stretch to the margin.
    if (!stream.IsFrom(10, 16)) lastNoteSpace_ = lastAutoSpace_ = gapBefore_;
}

SpacingList::SpacingList(int barLength, int emptyBarGap)
    : entries_{Spacing(0, kBarStart, Spacing::kFixed, SpaceKind::Auto),
               Spacing(emptyBarGap, barLength, Spacing::kFixed, SpaceKind::Note),
               Spacing(0, kBarEnd, Spacing::kFixed, SpaceKind::Auto)} {}

int SpacingList::FindFrom(int position) const {
    // The search counts on ascending positions; in an unsorted list it could miss an entry that is
    // there.
    const auto found =
        std::partition_point(entries_.begin(), entries_.end(),
                             [&](const auto& entry) { return entry.GetPosition() < position; });
    return static_cast<int>(found - entries_.begin());
}

const Spacing* SpacingList::FindAt(int position) const {
    const int index = FindFrom(position);
    const bool found = index < Count() && entries_[index].GetPosition() == position;
    // The pointer leads into the vector, so it must not be used after Insert or Remove.
    return found ? &entries_[index] : nullptr;
}

void SpacingList::DistributeWidth(int from, int to, int width, int solidAtStart, int solidAtEnd,
                                  SpaceKind kind) {
    int last = FindFrom(to);
    const int first = FindAfter(from); // `from` itself can lie within a gap
    // Nothing is done if no entry stands at or behind `to`, or none lies between the two
    // positions.
    if (last == Count() || first > last) return;
    int gaps = 0;
    int noteSpaces = 0;
    int autoSpaces = 0;
    for (int i = first; i <= last; ++i) {
        gaps += entries_[i].GetGapBefore();
        noteSpaces += entries_[i].GetLastNoteSpace();
        autoSpaces += entries_[i].GetLastAutoSpace();
    }

    if (gaps == 0) {
        // Gaps of 0 cannot be scaled, so the last one takes the whole width.
        entries_[last].SetGapAndLastSpaces(width, kind, true);
    } else if (gaps < width) {
        // Gaps of 30 and 10 that have to fill 80 are doubled to 60 and 20. The solid width at the
        // end then starts from the last gap that grew.
        last = ScaleGaps(from, to, static_cast<float>(width) / static_cast<float>(gaps), kind);
    } else if ((kind == SpaceKind::Auto && autoSpaces < width) ||
               (kind == SpaceKind::Note && noteSpaces < width)) {
        // The gaps are wide enough, and only the remembered widths are too small. They are filled
        // from the left, each up to its gap: a width of 60 over gaps of 30 and 50 is shared as 30
        // and 30.
        int remaining = width;
        for (int i = first; i <= last && remaining > 0; ++i) {
            const int share = std::min<int>(entries_[i].GetGapBefore(), remaining);
            entries_[i].SetLastSpaces(share, kind, true);
            remaining -= share;
        }
    }

    // Solid objects that are wider than their gap reach into the next one.
    for (int i = first; i < Count(); ++i) {
        Spacing& entry = entries_[i];
        const int room = entry.GetGapBefore() - entry.GetSolidAtEnd();
        // A width of 0 or less fits at once, so the entry keeps its solid width and the loop ends.
        // ApplyNoteSpace passes zeros for this.
        const bool fits = solidAtStart <= 0 || room >= solidAtStart;
        const int solid = fits ? std::max<int>(solidAtStart, entry.GetSolidAtStart()) : room;
        entry.SetSolidAtStart(solid);
        if (fits) break;
        // The whole gap is passed, including what is solid at its end. Of 50 over a gap of 30 with
        // 10 solid at its end, this entry takes 20 and the next is asked for the other 20.
        solidAtStart -= entry.GetGapBefore();
    }
    // The same towards the left, where it can go on past `from` up to the first entry.
    for (int i = last; i >= 0; --i) {
        Spacing& entry = entries_[i];
        const int room = entry.GetGapBefore() - entry.GetSolidAtStart();
        const bool fits = solidAtEnd <= 0 || room >= solidAtEnd;
        const int solid = fits ? std::max<int>(solidAtEnd, entry.GetSolidAtEnd()) : room;
        entry.SetSolidAtEnd(solid);
        if (fits) break;
        solidAtEnd -= entry.GetGapBefore();
    }
}

int SpacingList::ScaleGaps(int from, int to, float factor, SpaceKind kind) {
    int lastGrown = -1;
    for (int i = FindAfter(from); i < Count(); ++i) {
        Spacing& entry = entries_[i];
        const int before = entry.GetGapBefore();
        // Adding a half rounds to the nearest width: 7 times 1.5 becomes 11.
        entry.SetGapAndLastSpaces(static_cast<int>(static_cast<float>(before) * factor + 0.5f),
                                  kind, true);
        if (entry.GetGapBefore() > before) lastGrown = i;
        // Tested after scaling, because the gap before the entry at `to` still belongs to the
        // range.
        if (entry.GetPosition() >= to) break;
    }
    return lastGrown;
}

int SpacingList::GetX(int position, bool allowance) const {
    position = std::clamp<int>(position, kBarStart, kBarEnd);
    const Spacing* const here = FindAt(position);
    // An X of 0 means that the layout has not placed the entry, so its place is worked out from
    // its neighbours.
    if (here && here->GetX() != 0) return here->GetX();

    const int nextIndex = std::min(FindAfter(position), Count() - 1);
    const Spacing& next = entries_[nextIndex];
    if (next.GetPosition() == kBarEnd) return next.GetX();
    const int previousIndex = std::max(FindBefore(position), 0);
    const Spacing& previous = entries_[previousIndex];
    // The allowance moves only the left end of the line between the neighbours, so its effect
    // fades towards the end of the bar.
    const int start =
        previous.GetX() + (allowance && IsEmpty() && previousIndex == 0 ? kEmptyBarAllowance : 0);
    const int span = std::max(next.GetPosition() - previous.GetPosition(), 1);
    // Between X 100 at position 0 and X 300 at 1024, position 256 comes to 100 + 200 * 256 / 1024
    // = 150.
    return start + (next.GetX() - start) * (position - previous.GetPosition()) / span;
}

bool SpacingList::IsSound() const {
    // The count is tested first, since front, back and the bar length need entries to look at.
    if (Count() < kFixedEntries || entries_.front().GetPosition() != kBarStart) return false;
    if (entries_.back().GetPosition() != kBarEnd) return false;
    if (GetBarLength() < 0 || GetBarLength() > kLongestBar) return false;
    // Equal positions fail as well, because a lookup would find only the first of them.
    const auto descends = [](const Spacing& a, const Spacing& b) {
        return a.GetPosition() >= b.GetPosition();
    };
    return std::adjacent_find(entries_.begin(), entries_.end(), descends) == entries_.end();
}

void WriteValue(ScoreOutStream& stream, const SpacingList& list) {
    stream.BeginUnnamedList(list.entries_.size());
    for (const Spacing& entry : list) {
        stream.WriteIndent();
        entry.Write(stream);
        stream.EndLine();
    }
    stream.EndList();
}

void ReadValue(ScoreInStream& stream, SpacingList& list) {
    // Old entries go first, so the list is replaced. A count of 0 leaves it empty, which IsSound
    // rejects.
    list.entries_.clear();
    const int32_t count = stream.BeginUnnamedList();
    for (int32_t i = 0; i < count; ++i) {
        stream.BeginListItem(i);
        list.entries_.emplace_back().Read(stream);
        stream.EndListItem();
    }
    stream.EndList();
}
