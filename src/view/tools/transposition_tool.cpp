/*
 * Puts a change of transposition into a stave. PlaceItem turns the target into a place after a
 * note and adds a new Transposition there, which carries both intervals that the tool was made
 * with; kTraits gives PlacingTool the command, the texts and the snapping.
 */
#include "view/tools/transposition_tool.h"

#include "commands/command.h"
#include "score/music.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::TranspositionTool,
                                           Texts::TranspositionChange,
                                           Texts::ClickToPlaceTransposition,
                                           Texts::AddTranspositionChange,
                                           Snap::Clef,
                                           false};

TranspositionTool::TranspositionTool(const PartSelection& part, ToolOwner& owner,
                                     TransposingInterval transposed, TransposingInterval concert)
    : PlacingTool(part, owner, nullptr, kTraits), transposed_(transposed), concert_(concert) {}

PlacingTool::Placed TranspositionTool::PlaceItem(const ToolTarget& target,
                                                 const EditContext& edit) {
    const BarPlace place = GetPlaceAfterNote(target, edit);
    // Bar and position come from the same place, so that they fit together: the bar goes to Add,
    // the position into the item.
    return {Add(target, GetStave(target), place.bar,
                std::make_shared<Transposition>(transposed_, concert_, place.position, target.part),
                edit)};
}
