/*
 * Finds the first position behind a passage and measures against it what reaches beyond.
 * SelectionRange keeps its last position inclusive, so GetEndOfPassage adds one. IsHiddenAlong
 * sorts out the objects of the next bar first, then judges lines by where they end.
 */
#include "score/selection/passage_edge.h"

#include "score/bars/bar.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/part_enableable.h"
#include "score/signatures/tuplet.h"

#include <algorithm>

int32_t GetEndOfPassage(const Music& music, const SelectionRange& range) {
    // The range may name more bars than the music has. In a last bar 1024 long, an end at 255
    // gives 256, and one at 1023 or later gives 1024.
    const int last = std::min(range.GetEndBar(), music.GetNumBars());
    return music.GetBarStartPosition(last) +
           std::min(range.GetEndSr() + 1, music.GetBarLength(last));
}

BarPlace GetPlaceBehind(const Music& music, const SelectionRange& range) {
    return music.PositionToBar(GetEndOfPassage(music, range));
}

bool IsForBarBehind(const Selection& entry, const MusicSelectionList& selection) {
    return selection.IsRange() && entry.IsBarItem() && IsForNextBar(*entry.GetItem()) &&
           entry.GetBarNumber() == selection.GetRange().GetEndBar();
}

// Its notes behind the passage would read as longer ones.
static bool GoesOn(const Tuplet& tuplet, int32_t end) {
    const Bar& bar = *tuplet.GetBar();
    // If the passage ends in a later bar, the search starts at the end of the tuplet's own bar.
    const int behind = std::min<int32_t>(end - bar.GetStartPosition(), bar.GetLength());
    const NoteRest* const next =
        bar.FindNoteRestItem(static_cast<int16_t>(behind), tuplet.Voices());
    return next && next->Position() < tuplet.GetEndPosition();
}

bool IsHiddenAlong(const Selection& entry, const MusicSelectionList& selection) {
    if (!entry.IsBarItem() || !entry.GetBar() || IsForBarBehind(entry, selection)) return false;
    const auto* const line = As<Line>(entry.GetItem());
    if (!selection.IsRange() || !line) return true;
    const int32_t end = GetEndOfPassage(selection.GetMusic(), selection.GetRange());
    if (line->TypeId() == TypeCode::Tuplet) return !GoesOn(static_cast<const Tuplet&>(*line), end);
    if (HangsOnFirstNote(*line)) return true;
    // With the end at 1024, a line to 900 is hidden, but one that ends on a note at 1024 stays
    // with that note.
    return line->GetEnd() < end || (line->GetEnd() == end && !EndsOnNote(*line));
}
