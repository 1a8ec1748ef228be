#include "view/tools/time_signature_tool.h"

#include "commands/command.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "score/bar.h"
#include "score/bars/bar_number.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/edits/item_placer.h"
#include "score/music.h"
#include "score/system_stave.h"
#include "view/tool_owner.h"

static constexpr PlacingToolTraits kTraits{Command::TimeSignature, 18009_text, 4505_text, 5017_text,
                                           Snap::TimeSignature};

TimeSignatureTool::TimeSignatureTool(const PartSelection& part, ToolOwner& owner, const Time& time)
    : PlacingTool(part, owner, nullptr, kTraits), time_(time) {}

void TimeSignatureTool::Place(const ToolTarget& target, ToolResult& result) {
    const Music& music = target.score.GetMusic();
    const int bar = GetBarAtStart(target);
    rewritesMusic_ = bar <= music.GetNumBars() &&
                     HasNotesOfOtherLength(music, bar, time_.groups.BarLength()) &&
                     GetOwner().AskToolQuestion(ResId(4107_text).GetString());
    PlacingTool::Place(target, result);
}

PlacingTool::Placed TimeSignatureTool::PlaceItem(const ToolTarget& target,
                                                 const EditContext& edit) {
    Music& music = target.score.GetMusic();
    const int bar = GetBarAtStart(target);
    if (bar > music.GetNumBars() && !music.AddBars(bar, 1, time_.groups.BarLength(), edit))
        return {};
    const auto time = std::make_shared<TimeSignature>(time_.groups, time_.text, time_.symbol);
    time->SetDrawnBySystem(time_.isAnnounced, BarEditContext(EditContext(), 0));
    Item* const added =
        ItemPlacer(music, edit).Add(music.GetSystemStave(), bar, time, ItemPlacer::Select::Alone);
    if (!added) return {};
    if (time_.pickUpLength > 0) InsertPickUp(music, bar, *added, edit);
    const int firstWholeBar = time_.pickUpLength > 0 ? bar + 1 : bar;
    if (rewritesMusic_ && !RewriteBars(music, firstWholeBar, edit)) return {nullptr, 1404_text};
    return {};
}

// It begins with the time signature, and is not counted.
void TimeSignatureTool::InsertPickUp(Music& music, int bar, Item& time,
                                     const EditContext& edit) const {
    SystemStave& system = music.GetSystemStave();
    const int number = system.GetBarNumber(bar);
    if (!music.AddBars(bar, 1, time_.pickUpLength, edit)) return;
    ItemPlacer placer(music, edit);
    placer.Move(time, system, bar, kBarStart);
    const auto uncounted = std::make_shared<BarNumber>(number - 1);
    uncounted->Hide(BarEditContext(EditContext(), 0)); // "0" tells the players nothing
    placer.Add(system, bar, uncounted);
}
