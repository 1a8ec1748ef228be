/*
 * Puts a clef change on one stave. The style is looked up by its id in the target score, so a
 * score without that style gets no clef. The clef goes where GetPlaceAfterNote puts it, not
 * straight to the clicked position, and Add then brings it into the score.
 */
#include "view/tools/clef_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/signatures/clef.h"
#include "score/staves/stave_base.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None, Texts::Clef, Texts::ClickToPlaceClef,
                                           Texts::AddClef, Snap::Clef};

ClefTool::ClefTool(const PartSelection& part, ToolOwner& owner, const StyleId& style,
                   bool isRepeated)
    : PlacingTool(part, owner, nullptr, kTraits), style_(style), isRepeated_(isRepeated) {}

PlacingTool::Placed ClefTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    ClefStyle* const style = music.GetHouseStyle().ClefStyles().Find(style_);
    if (!style) return {};
    const BarPlace place = GetPlaceAfterNote(target, edit);
    const auto clef = std::make_shared<Clef>(style, place.position, target.part);
    // The item stores the opposite of isRepeated_.
    clef->SetNotRepeatedAtSystemStart(!isRepeated_);
    Item* const added = Add(target, GetStave(target), place.bar, clef, edit);
    if (!added) return {};
    const bool isShown =
        added->IsEnabledInPart(target.part, music.GetEngravingRules(), added->GetBar()->GetIndex());
    // The clef stays in the score even so: only the result changes, from the item to a message.
    if (target.part.part != kFullScore && !isShown) return {nullptr, Texts::ClefNotShownInPart};
    return {added};
}
