#include "score/selection/passage_edge.h"

#include "score/bars/bar.h"
#include "score/edits/signs_in_force.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/part_enableable.h"

bool IsForBarBehind(const Selection& entry, const MusicSelectionList& selection) {
    return selection.IsRange() && entry.IsBarItem() && IsForNextBar(*entry.GetItem()) &&
           entry.GetBarNumber() == selection.GetRange().GetEndBar();
}

bool IsHiddenAlong(const Selection& entry, const MusicSelectionList& selection) {
    if (!entry.IsBarItem() || !entry.GetBar() || IsForBarBehind(entry, selection)) return false;
    const auto* const line = As<Line>(entry.GetItem());
    if (!selection.IsRange() || !line || HangsOnFirstNote(*line)) return true;
    const Music& music = selection.GetMusic();
    const BarPlace behind = GetPlaceBehind(music, selection.GetRange());
    const int32_t end = music.GetBarStartPosition(behind.bar) + behind.position;
    return line->GetEnd() < end || (line->GetEnd() == end && !EndsOnNote(*line));
}
