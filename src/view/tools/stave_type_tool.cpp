#include "view/tools/stave_type_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/signs_in_force.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/signatures/clef.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave_base.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None,
                                           Texts::StaveTypeChange,
                                           Texts::ClickToPlaceStaveType,
                                           Texts::AddStaveTypeChange,
                                           Snap::StaveType,
                                           false};

static bool IsForDrums(const ClefStyle& clef) {
    return clef.GetId() == StyleIds::ClefPercussion || clef.GetId() == StyleIds::ClefPercussion2;
}

// Drums have a clef of their own. When the lines come back, so does the clef that was there before.
// Null where the clef in force fits the type.
static ClefStyle* FindOtherClef(const StaveBase& stave, const BarPlace& place,
                                const StaveType& type, const PartSelection& part) {
    const StyleTable<ClefStyle>& clefs = stave.GetMusic().GetHouseStyle().ClefStyles();
    const bool hasDrums = type.Category == StaveType::Percussion;
    StyleId before = StyleIds::ClefTreble;
    StyleId now;
    for (int bar = 0; bar <= place.bar; ++bar) {
        for (const Item* const item : stave.GetBarAt(bar)->Items()) {
            if (item->TypeId() != TypeCode::Clef) continue;
            if (bar == place.bar && item->Position() > place.position) break;
            const ClefStyle* const clef = static_cast<const Clef*>(item)->GetClefStyle(part);
            if (!clef) continue;
            now = clef->GetId();
            if (!IsForDrums(*clef)) before = now;
        }
    }
    const ClefStyle* const inForce = clefs.Find(now);
    if (type.IsTab() || !inForce || IsForDrums(*inForce) == hasDrums) return nullptr;
    return clefs.Find(hasDrums ? StyleIds::ClefPercussion : before);
}

StaveTypeTool::StaveTypeTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                             const StyleId& type)
    : PlacingTool(part, owner, &score, kTraits), type_(type) {
    if (score.GetMusic().GetHouseStyle().StaveTypes().Find(type)) return;
    ShowMessage(Texts::NoSuchStaveType);
    SetInvalid();
}

PlacingTool::Placed StaveTypeTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    StaveType* const type = target.score.GetMusic().GetHouseStyle().StaveTypes().Find(type_);
    if (!type) return {};
    const BarPlace place = GetPlaceAfterNote(target, edit);
    StaveBase& stave = GetStave(target);
    const std::optional<BarPlace> end = GetPlaceBehindBars(target);
    std::optional<SignsInForce> signs;
    if (end) signs.emplace(target.score.GetMusic(), *end);
    if (ClefStyle* const clef = FindOtherClef(stave, place, *type, target.part))
        Add(target, stave, place.bar, std::make_shared<Clef>(clef, place.position, target.part),
            edit);
    Item* const added =
        Add(target, stave, place.bar,
            std::make_shared<StaveTypeChange>(type, place.position, target.part), edit);
    if (end) signs->KeepAt(target.score.GetMusic(), *end, edit);
    return {added};
}
