#include "view/tools/placing_tool.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "score/bar.h"
#include "score/edits/item_placer.h"
#include "score/item.h"
#include "score/music.h"
#include "score/options/editable_type_options.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/system_stave.h"
#include "score/undo/edit_history.h"

namespace {

// Bits of EditableTypeOptions::OptionFlags.
enum : uint32_t { kOwnOffsetSideways = 1, kOwnOffsetUpwards = 2 };

// Offsets as the rules have them for new objects of the kind.
void TakeOwnOffsets(Item& item, const ToolTarget& target, const EditContext& edit) {
    const Bar& bar = *item.GetBar();
    const StaveBase& stave = bar.GetStave();
    const MusicOptions& rules = stave.GetMusic().GetEngravingRules();
    const uint32_t flags = item.DefaultPosition(rules).OptionFlags;
    const bool sideways = !target.isClick || flags & kOwnOffsetSideways;
    const bool upwards = !target.isClick || flags & kOwnOffsetUpwards;
    const StaveState state =
        stave.IsSystemStave()
            ? StaveState(edit, &stave)
            : static_cast<const Stave&>(stave).GetPartStateBefore(edit, bar.GetIndex(), item);
    item.ResetPosition(BitMask192::All(), state, bar.Context(edit), sideways, upwards);
}

} // namespace

PlacingTool::PlacingTool(const PartSelection& part, ToolOwner& owner, const Score* score,
                         const PlacingToolTraits& traits)
    : Tool(part, owner, traits.command, score, ResId(traits.name).GetString()), traits_(traits) {}

String PlacingTool::GetPrompt(const Score*) const {
    return ResId(traits_.prompt).GetString();
}

std::optional<FoundPlace> PlacingTool::FindPlace(const ToolClick& click) const {
    return PlaceFinder(click.page).Find({.x = click.x, .y = click.y, .snap = GetSnap()});
}

void PlacingTool::OnScoreClick(const ToolClick& click, ToolResult& result) {
    if (traits_.needsStaves && click.score.GetMusic().GetNumStaves() == 0)
        return ShowMessage(12122_text);
    const std::optional<FoundPlace> place = FindPlace(click);
    if (place) Place({click.part, click.score, *place, GetVoiceMask(), true}, result);
}

void PlacingTool::Place(const ToolTarget& target, ToolResult& result) {
    const ScopedEdit edit(target.score.GetMusic(), ResId(traits_.edit).GetString(),
                          target.part.part);
    result.item = PlaceItem(target, edit);
}

StaveBase& PlacingTool::GetStave(const ToolTarget& target) {
    return target.score.GetMusic().GetStaveAt(target.place.stave);
}

BarPlace PlacingTool::GetPlaceAfterNote(const ToolTarget& target, const EditContext& edit) {
    const BarPlace place{target.place.bar, target.place.position};
    return target.isClick ? place : PlaceAfterSelectedNote(target.score.GetMusic(), place, edit);
}

BarPlace PlacingTool::GetPlaceAtBarStart(const ToolTarget& target) {
    const BarPlace place{target.place.bar, target.place.position};
    if (target.isClick) return place;
    const MusicSelectionList& selection = target.score.GetMusic().GetSelectionList();
    const Selection* const first = selection.GetFirst(target.part);
    const bool isBar = selection.IsRange()
                           ? selection.GetRange().GetStartSr() <= 0
                           : first && first->GetObject()->TypeId() == TypeCode::BarSpacing;
    return {isBar ? place.bar : place.bar + 1, 0};
}

Item* PlacingTool::Add(const ToolTarget& target, StaveBase& stave, int bar,
                       std::shared_ptr<Item> item, const EditContext& edit,
                       const BitMask192& selected) {
    Item* const added = ItemPlacer(target.score.GetMusic(), edit)
                            .Add(stave, bar, std::move(item), ItemPlacer::Select::Alone, selected);
    if (added) TakeOwnOffsets(*added, target, edit);
    return added;
}
