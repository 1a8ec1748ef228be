// How a bar's spacing follows the notes that come and go.
#include "score/bars/spacing.h"

#include "score/housestyle/spacing_table.h"

#include <algorithm>

namespace {

// Room for a new position is cut out of the gap that it stands in.
Spacing SplitGap(Spacing& next, int previous, int position, int noteSpace) {
    const int gap = next.GetGapBefore();
    // The new position gets its share of the time: 256 of 1024 in a gap of 100 takes 25, and the
    // next entry keeps 75.
    const int room = gap * (position - previous) / (next.GetPosition() - previous);
    int solidAtStart = next.GetSolidAtStart();
    int solidAtEnd = 0;
    // A solid width of 40 at the start fills the 25 before the new position, and 15 go on behind
    // it.
    next.SetSolidAtStart(std::max(solidAtStart - room, 0));
    solidAtStart = std::min(solidAtStart, room);
    // Likewise, what the shortened gap cannot hold at its end reaches back into the new one. Both
    // are settled before the gap shrinks, or SetGapBefore could scale them down.
    if (gap - room < next.GetSolidAtEnd()) {
        solidAtEnd = room + next.GetSolidAtEnd() - gap;
        next.SetSolidAtEnd(gap - room);
    }

    // Read before the next line, which can lower it.
    const int spaceBefore = next.GetLastNoteSpace();
    next.SetGapAndLastSpaces(gap - room, SpaceKind::Auto, false);
    int space = std::min(noteSpace, room);
    // The note space is divided, not added to: of 80, with 30 asked and room for 25, the new entry
    // takes 25 and 55 remain.
    next.SetLastSpaces(std::max(spaceBefore - space, 0), SpaceKind::Note, false);
    space = std::min(space, spaceBefore);

    Spacing entry(room, position, 1, SpaceKind::Auto);
    entry.SetLastSpaces(space, SpaceKind::Note, false);
    entry.SetSolidAtStart(solidAtStart);
    entry.SetSolidAtEnd(solidAtEnd);
    return entry;
}

} // namespace

void SpacingList::AddPosition(int position, PartNumber part, const SpacingTable& table) {
    // The wide gap of an empty bar is given up first, or the first item would take its share of
    // it.
    if (IsEmpty()) BarEnd().SetGapAndLastSpaces(1, SpaceKind::Auto, false);
    const int index = FindFrom(position);
    if (index == 0 || index == Count()) return;
    Spacing& next = entries_[index];
    if (next.GetPosition() == position) {
        if (!next.IsFixed()) next.AddToCount(1);
        return;
    }
    if (position == 0) {
        // The start of the music brings a gap of its own; nothing is cut from the next one, whose
        // time still counts from 0.
        const int gap = table.GetDefaultStartOfBarGap(part);
        return Insert(index, Spacing(gap, 0, 1, SpaceKind::Note));
    }
    const int previous = std::max<int>(entries_[index - 1].GetPosition(), 0);
    const Spacing entry =
        SplitGap(next, previous, position, table.GetWidth(part, previous, position));
    // Inserting can move the entries, so `next` must not be used any more.
    Insert(index, entry);
}

void SpacingList::RemovePosition(int position, PartNumber part, const SpacingTable& table) {
    const int index = FindFrom(position);
    if (index <= 0 || index >= Count() - 1 || entries_[index].IsFixed()) return;
    // Other items still stand there, so the gaps stay as they are.
    if (entries_[index].GetCount() > 1) return entries_[index].AddToCount(-1);

    const Spacing& removed = entries_[index];
    Spacing& next = entries_[index + 1];
    if (position != 0) {
        const int previous = std::max<int>(entries_[index - 1].GetPosition(), 0);
        const int end = next.GetPosition() == kBarEnd ? GetBarLength() : next.GetPosition();
        const int space = next.GetLastAutoSpace() + removed.GetLastAutoSpace();
        const int gap = next.GetGapBefore() + removed.GetGapBefore();
        // The joined gap holds both old ones and both auto spaces: gaps of 25 and 75 with auto
        // spaces of 30 and 75 give 105.
        next.SetGapBefore(std::max(gap, space));
        // The table is asked anew for the whole time. The auto space is set last, so that it
        // limits the note space.
        next.SetLastSpaces(table.GetWidth(part, previous, end), SpaceKind::Note, false);
        next.SetLastSpaces(space, SpaceKind::Auto, false);
    } else {
        // The gap at the start is not added to the next one; the wider of the two stays.
        next.SetGapBefore(std::max(next.GetGapBefore(), removed.GetGapBefore()));
        next.SetLastSpaces(removed.GetLastNoteSpace(), SpaceKind::Note, true);
        next.SetLastSpaces(removed.GetLastAutoSpace(), SpaceKind::Auto, true);
    }
    // Only now, as `removed` and `next` refer to entries of the vector.
    Remove(index);
    if (IsEmpty()) BarEnd().SetGapAndLastSpaces(SpacingList::kEmptyBarGap, SpaceKind::Note, false);
}

void SpacingList::ApplyNoteSpace(int from, int to, int voiceConflictWidth, PartNumber part,
                                 const SpacingTable& table) {
    const int end = to == kBarEnd ? GetBarLength() : to;
    const bool opensBar = from == kBarStart && to > 0 && to == entries_[1].GetPosition();
    const int width = opensBar && !IsEmpty() ? table.GetDefaultStartOfBarGap(part)
                                             : table.GetWidth(part, from, end);
    // The first pass asks for the plain width, the second for the auto space with the conflict
    // added. In a narrower single gap, a width of 50 and a conflict of 12 leave a note space of 50
    // and an auto space of 62.
    DistributeWidth(from, to, width, 0, 0, SpaceKind::Note);
    DistributeWidth(from, to, width + voiceConflictWidth, 0, 0, SpaceKind::Auto);
}
