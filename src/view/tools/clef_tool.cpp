#include "view/tools/clef_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/clef_octave.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/signatures/clef.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None, Texts::Clef, Texts::ClickToPlaceClef,
                                           Texts::AddClef, Snap::Clef};

static const ClefStyle* FindClefStyle(const StaveBase& stave, const BarPlace& place,
                                      const PartSelection& part) {
    if (stave.IsSystemStave()) return nullptr;
    const int16_t position = place.position > 0 ? place.position : kBeforeBarStart;
    return static_cast<const Stave&>(stave)
        .GetPartStateAtBar(part, place.bar, position)
        .GetClefStyle();
}

ClefTool::ClefTool(const PartSelection& part, ToolOwner& owner, const StyleId& style,
                   bool isRepeated)
    : PlacingTool(part, owner, nullptr, kTraits), style_(style), isRepeated_(isRepeated) {}

PlacingTool::Placed ClefTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    ClefStyle* const style = music.GetHouseStyle().ClefStyles().Find(style_);
    if (!style) return {};
    const BarPlace place = GetPlaceAfterNote(target, edit);
    StaveBase& stave = GetStave(target);
    const ClefStyle* const before = FindClefStyle(stave, place, target.part);
    const auto clef = std::make_shared<Clef>(style, place.position, target.part);
    clef->SetNotRepeatedAtSystemStart(!isRepeated_);
    Item* const added = Add(target, stave, place.bar, clef, edit);
    if (!added) return {};
    if (!stave.IsSystemStave()) AddOctaveOf(*clef, before, target.part, edit);
    const bool isShown =
        added->IsEnabledInPart(target.part, music.GetEngravingRules(), added->GetBar()->GetIndex());
    if (target.part.part != kFullScore && !isShown) return {nullptr, Texts::ClefNotShownInPart};
    return {added};
}
