/*
 * Carries one object from a click or a selection into the score. OnScoreClick turns the click into
 * a target and hands it to Place, which runs the derived tool's PlaceItem inside one named edit
 * and passes on the item or a message. PlaceItem can take its bar or position from the helpers
 * here, which read isClick to tell a click from a selection, and inserts through Add.
 */
#include "view/tools/placing_tool.h"

#include "core/resources/res_id.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/options/editable_type_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"

namespace {

// Bits of EditableTypeOptions::OptionFlags.
enum : uint32_t { kOwnOffsetSideways = 1, kOwnOffsetUpwards = 2 };

// Offsets as the rules have them for new objects of the kind: those of the full score, which the
// parts share.
void TakeOwnOffsets(Item& item, const ToolTarget& target, const EditContext& edit) {
    const Bar& bar = *item.GetBar();
    const MusicOptions& rules = bar.GetStave().GetMusic().GetEngravingRules();
    const uint32_t flags = item.DefaultPosition(rules).OptionFlags;
    // A target from the selection has no clicked spot to keep, so both directions are reset. After
    // a click, only those whose bit is set are: flags of 2 give sideways false and upwards true.
    const bool sideways = !target.isClick || flags & kOwnOffsetSideways;
    const bool upwards = !target.isClick || flags & kOwnOffsetUpwards;
    const EditContext inAll(PartSelection(), edit);
    item.ResetPosition(BitMask192::All(), GetStateAt(item, inAll), bar.Context(inAll), sideways,
                       upwards);
}

// What goes to the start of a bar goes to the next one from a selected object, unless that begins
// its bar too, or fills it.
bool StandsForItsBar(const Editable& selected) {
    switch (selected.TypeId()) {
    case TypeCode::BarSpacing:
    case TypeCode::TimeSignature: // is replaced
    case TypeCode::BarRest:
        return true;
    // Only a barline at the start counts; with one at any other position selected, the object goes
    // to the next bar.
    case TypeCode::SpecialBarline:
        return static_cast<const SpecialBarline&>(selected).Position() == kBarStart;
    default:
        return false;
    }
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

// Without staves the answer is false for every tool; needsStaves only decides whether the user is
// told why.
bool PlacingTool::HasStaves(const Score& score) const {
    if (score.GetMusic().GetNumStaves() > 0) return true;
    if (traits_.needsStaves) ShowMessage(Texts::ScoreHasNoStaves);
    return false;
}

void PlacingTool::OnScoreClick(const ToolClick& click, ToolResult& result) {
    if (!HasStaves(click.score)) return;
    const std::optional<FoundPlace> place = FindPlace(click);
    if (place) Place({click.part, click.score, *place, GetVoiceMask(), true}, result);
}

void PlacingTool::Place(const ToolTarget& target, ToolResult& result) {
    if (!HasStaves(target.score)) return; // a title can be selected without any
    Placed placed;
    {
        // The inner block closes the edit before a message can come up; placed is declared outside
        // it to survive. An empty Placed leaves the item null and shows nothing.
        const ScopedEdit edit(target.score.GetMusic(), ResId(traits_.edit).GetString(),
                              target.part.part);
        placed = PlaceItem(target, edit);
    }
    result.item = placed.item;
    if (placed.message != 0) ShowMessage(placed.message);
}

StaveBase& PlacingTool::GetStave(const ToolTarget& target) {
    return target.score.GetMusic().GetStaveAt(target.place.stave);
}

BarPlace PlacingTool::GetPlaceAfterNote(const ToolTarget& target, const EditContext& edit) {
    const BarPlace place{target.place.bar, target.place.position};
    return target.isClick ? place : PlaceAfterSelectedNote(target.score.GetMusic(), place, edit);
}

int PlacingTool::GetBarAtStart(const ToolTarget& target) {
    const Music& music = target.score.GetMusic();
    const auto [stave, bar, position, dx, dy] = target.place;
    // The nearer barline wins: in a bar of length 1024, position 511 stays with the bar and 512
    // gives the next. kBarEnd is a marker, so it is tested by itself. The result can lie one past
    // the last bar, which callers have to check.
    if (target.isClick)
        return position == kBarEnd || 2 * position >= music.GetBarLength(bar) ? bar + 1 : bar;
    const MusicSelectionList& selection = music.GetSelectionList();
    if (selection.IsRange()) return selection.GetRange().GetStartSr() <= 0 ? bar : bar + 1;
    const Selection* const first = selection.GetFirst(target.part);
    // With nothing selected for the part, the next bar is taken as well.
    return first && StandsForItsBar(*first->GetObject()) ? bar : bar + 1;
}

Item* PlacingTool::Add(const ToolTarget& target, StaveBase& stave, int bar,
                       std::shared_ptr<Item> item, const EditContext& edit,
                       const BitMask192& selected) {
    Item* const added = ItemPlacer(target.score.GetMusic(), edit)
                            .Add(stave, bar, std::move(item), ItemPlacer::Select::Alone, selected);
    // Offsets are worked out from the item's bar, so they can be set only once the item is in the
    // stave, and not when the placer returned null.
    if (added) TakeOwnOffsets(*added, target, edit);
    return added;
}
