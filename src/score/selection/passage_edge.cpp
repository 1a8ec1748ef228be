#include "score/selection/passage_edge.h"

#include "score/bars/bar.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/part_enableable.h"

#include <algorithm>

int32_t GetEndOfPassage(const Music& music, const SelectionRange& range) {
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

bool IsHiddenAlong(const Selection& entry, const MusicSelectionList& selection) {
    if (!entry.IsBarItem() || !entry.GetBar() || IsForBarBehind(entry, selection)) return false;
    const auto* const line = As<Line>(entry.GetItem());
    if (!selection.IsRange() || !line || HangsOnFirstNote(*line)) return true;
    const int32_t end = GetEndOfPassage(selection.GetMusic(), selection.GetRange());
    return line->GetEnd() < end || (line->GetEnd() == end && !EndsOnNote(*line));
}
