/*
 * Places a bar number in the system stave at the start of a bar, with the placing itself left to
 * PlacingTool and its traits.
 */
#include "view/tools/bar_number_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar_number.h"
#include "score/bars/songs.h"
#include "score/music.h"
#include "score/staves/system_stave.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{
    Command::BarNumberTool,    Texts::BarNumberChange, Texts::ClickToPlaceBarNumber,
    Texts::AddBarNumberChange, Snap::BarStart,         false};

BarNumberTool::BarNumberTool(const PartSelection& part, ToolOwner& owner, int number)
    : PlacingTool(part, owner, nullptr, kTraits), number_(number) {}

PlacingTool::Placed BarNumberTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    const int bar = GetBarAtStart(target);
    // Bar 0 takes no number, and neither does a bar behind the song of the target: with an end of
    // 12, bar 11 is the last. An empty result places nothing.
    if (bar < 1 || bar >= FindSong(music, target.place.bar).end) return {};
    return {Add(target, music.GetSystemStave(), bar, std::make_shared<BarNumber>(number_), edit)};
}
