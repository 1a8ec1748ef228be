/*
 * Inserts whole empty bars and leaves them selected as a passage. PlaceItem first settles the bar
 * number that the new bars begin with, inserts them, and then lets the ends of a section and a
 * song move along behind them. Nothing after the insertion runs when that fails.
 */
#include "view/tools/create_bars_tool.h"

#include "document/score.h"
#include "score/edits/pick_up_bar.h"
#include "score/edits/song_edits.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/selection/music_selection_list.h"
#include "texts/editing.h"
#include "texts/placing.h"

#include <algorithm>

static constexpr PlacingToolTraits kTraits{CreateBarsTool::kSingleBarCommand, Texts::Bars,
                                           Texts::ClickToPlaceBars, Texts::AddBar, Snap::Nearest};

CreateBarsTool::CreateBarsTool(const PartSelection& part, ToolOwner& owner, int count, int length)
    : PlacingTool(part, owner, nullptr, kTraits), count_(count), length_(length) {}

PlacingTool::Placed CreateBarsTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    Music& music = target.score.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    int first = 1 + (selection.IsRange() ? selection.GetRange().GetEndBar() : target.place.bar);
    if (target.isClick) first = GetBarAtStart(target); // at the nearer barline
    first = std::clamp(first, 1, music.GetNumBars() + 1);
    // Without a length of its own, a new bar takes the meter of the bar before it; at the start of
    // the score that is bar 1.
    const int length = length_ > 0 ? length_ : music.GetMeter(std::max(first - 1, 1)).BarLength();
    const bool isBehind = !target.isClick || target.place.bar < first;
    if (!InsertWholeBars(music, first, count_, length, edit,
                         isBehind ? JoinedSong::Before : JoinedSong::Behind))
        return {};
    FillSilentUpbeats(music, first, count_, edit);
    // With first 5 and three new bars, an end at bar 4 is moved to bar 7. Before bar 1 there is no
    // end to move.
    if (first > 1) {
        MoveEndOfSection(music, first - 1, first + count_ - 1, edit);
        MoveEndOfSong(music, first - 1, first + count_ - 1, edit);
    }
    SelectionRange added(-1, first, kBarStart, music.GetNumStaves() - 1, first + count_ - 1,
                         kBarEnd);
    selection.SelectRange(added, edit);
    return {};
}
