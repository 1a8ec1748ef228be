/*
 * Puts a new time signature at the start of a bar and settles what becomes of the notes from there
 * on. Place comes first: it asks the user, where there are notes, and leaves the reply in answer_
 * for PlaceItem, which makes the change. Rewrite pours the music into the new bars, while Keep
 * leaves the notes alone and has KeepTimeBehind restore the old time further on.
 */
#include "view/tools/time_signature_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/edits/item_placer.h"
#include "score/edits/pick_up_bar.h"
#include "score/edits/song_edits.h"
#include "score/music.h"
#include "score/painting/view_options.h"
#include "score/staves/system_stave.h"
#include "texts/placing.h"
#include "view/tool_owner.h"

#include <algorithm>

static constexpr PlacingToolTraits kTraits{Command::TimeSignature, Texts::TimeSignature,
                                           Texts::ClickToPlaceTimeSignature,
                                           Texts::AddTimeSignature, Snap::TimeSignature};

TimeSignatureTool::TimeSignatureTool(const PartSelection& part, ToolOwner& owner, const Time& time)
    : PlacingTool(part, owner, nullptr, kTraits), time_(time) {}

void TimeSignatureTool::Place(const ToolTarget& target, ToolResult& result) {
    const Music& music = target.score.GetMusic();
    const int bar = GetBarAtStart(target);
    // The same tool can be used again, and a reply about an earlier place must not hold for this
    // one.
    answer_ = Answer::NotAsked;
    // The end of a song is one past its last bar. With an end of 9, bar 9 does not exist yet, so
    // it has no notes to ask about and PlaceItem has to reach it first.
    const bool isThere = bar < FindSong(music, target.place.bar).end;
    if (isThere && HasNotesInTime(music, bar)) {
        const bool rewrites =
            GetOwner().AskToolQuestion(ResId(Texts::RewriteUpToNextTime).GetString());
        answer_ = rewrites ? Answer::Rewrite : Answer::Keep;
    }
    PlacingTool::Place(target, result);
}

// The new time holds for the bars that took its length, as an empty one does that was put between
// others. Those behind them keep their notes, and so the time from before.
static void KeepTimeBehind(Music& music, int bar, const TimeSignature& before,
                           const EditContext& edit) {
    // The new signature must be in place by now, as this reads its length from the music.
    const int length = music.GetMeter(bar).BarLength();
    const int end =
        std::min(music.GetSystemStave().GetNextTimeSignatureBar(bar), music.GetNumBars() + 1);
    int next = bar;
    while (next < end && music.GetBarLength(next) == length)
        ++next;
    // Say bar 5 changes from 4/4 to 3/4 and is empty, and bar 6 is still 4/4 long: the loop stops
    // at 6, which gets the old signature back. Nothing is added if no bar took the new length, if
    // all of them up to the end did, or if the next bar has a length that fits neither time.
    if (next == bar || next == end || music.GetBarLength(next) != before.GetBarLength()) return;
    ItemPlacer(music, edit).Add(music.GetSystemStave(), next, before.Clone());
}

PlacingTool::Placed TimeSignatureTool::PlaceItem(const ToolTarget& target,
                                                 const EditContext& edit) {
    Music& music = target.score.GetMusic();
    const int bar = GetBarAtStart(target);
    const bool isThere = bar < FindSong(music, target.place.bar).end;
    if (!isThere && ReachNextBar(music, bar - 1, edit) == 0) return {};
    // Copied before anything changes, because afterwards the time in force at this bar is the new
    // one.
    const TimeSignature before = music.GetTimeSignatureInForce(bar);
    const auto time = std::make_shared<TimeSignature>(time_.groups, time_.text, time_.symbol);
    time->SetDrawnBySystem(time_.isAnnounced, BarEditContext(EditContext(), 0));
    const bool rewrites = answer_ == Answer::Rewrite;
    const bool keepsFingering = GetOwner().GetViewOptions().keepsFingering;
    // On this path ChangeTime brings in the signature along with the rewritten notes, so the
    // placer below is left out.
    if (rewrites && !ChangeTime(music, bar, time, edit, keepsFingering))
        return {nullptr, Texts::TupletWouldCrossBarline};
    if (!rewrites)
        ItemPlacer(music, edit).Add(music.GetSystemStave(), bar, time, ItemPlacer::Select::Alone);
    Item* const added = music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::TimeSignature,
                                                                       kBarStart, kBarStart);
    if (time_.pickUpLength > 0) InsertPickUpBar(music, bar, *added, time_.pickUpLength, edit);
    // A pick-up bar takes the number of the bar and moves the first whole one up by one: with the
    // change at bar 5, the search for the old length starts at 6.
    if (answer_ == Answer::Keep)
        KeepTimeBehind(music, time_.pickUpLength > 0 ? bar + 1 : bar, before, edit);
    return {};
}
