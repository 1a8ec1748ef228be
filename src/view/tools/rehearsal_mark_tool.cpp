/*
 * Puts a rehearsal mark into the system stave at the bar that GetBarAtStart picks, if that bar is
 * in the target's song.
 */
#include "view/tools/rehearsal_mark_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/songs.h"
#include "score/music.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{
    Command::RehearsalMark,  Texts::RehearsalMark, Texts::ClickToPlaceRehearsalMark,
    Texts::AddRehearsalMark, Snap::BarStart,       false};

RehearsalMarkTool::RehearsalMarkTool(const PartSelection& part, ToolOwner& owner,
                                     std::optional<int32_t> mark)
    : PlacingTool(part, owner, nullptr, kTraits), mark_(mark) {}

PlacingTool::Placed RehearsalMarkTool::PlaceItem(const ToolTarget& target,
                                                 const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    const int bar = GetBarAtStart(target);
    // The end is exclusive: in a song with end 9, a click in the second half of bar 8 gives bar 9
    // and places nothing.
    if (bar < 1 || bar >= FindSong(music, target.place.bar).end) return {};
    ToolTarget atBarline = target; // wherever in the bar the click was
    // Makes Add reset both offsets. The bar must be found first, from the unchanged target,
    // because GetBarAtStart reads isClick too.
    atBarline.isClick = false;
    return {Add(atBarline, music.GetSystemStave(), bar,
                std::make_shared<RehearsalMark>(int16_t(0), mark_.value_or(0), !mark_), edit)};
}
