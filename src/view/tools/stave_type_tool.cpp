/*
 * Inserts a change of stave type at the click or after the selected note. The tool keeps only the
 * id of the type: the constructor checks it against its score, and PlaceItem looks it up again in
 * the house style of the target's score.
 */
#include "view/tools/stave_type_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/signatures/stave_type_change.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None,
                                           Texts::StaveTypeChange,
                                           Texts::ClickToPlaceStaveType,
                                           Texts::AddStaveTypeChange,
                                           Snap::StaveType,
                                           false};

StaveTypeTool::StaveTypeTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                             const StyleId& type)
    : PlacingTool(part, owner, &score, kTraits), type_(type) {
    // A missing type is reported here, once, and marks the tool invalid before any click.
    if (score.GetMusic().GetHouseStyle().StaveTypes().Find(type)) return;
    ShowMessage(Texts::NoSuchStaveType);
    SetInvalid();
}

PlacingTool::Placed StaveTypeTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    // The earlier check does not cover this moment: the type may have been removed since. Then the
    // edit ends with nothing placed and no message.
    StaveType* const type = target.score.GetMusic().GetHouseStyle().StaveTypes().Find(type_);
    if (!type) return {};
    const BarPlace place = GetPlaceAfterNote(target, edit);
    return {Add(target, GetStave(target), place.bar,
                std::make_shared<StaveTypeChange>(type, place.position, target.part), edit)};
}
