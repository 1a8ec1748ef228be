/*
 * Changes the items and the per-part settings of a bar, with or without undo. An undoable
 * insertion first removes the items it replaces, then finds its place, records an action, reports
 * what has to be redrawn or respaced, and only then enters the list; a removal leaves the
 * selection first and is recorded once the item is out. Putting in and taking out also update what
 * is remembered about the content, such as the count of draw state changes, which is worked out
 * again when next asked for.
 */
#include "score/bars/bar.h"

#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/multirest_changes.h"
#include "score/bars/redrawn_bars.h"
#include "score/bars/respaced_bars.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"
#include "score/undo/bar_item_action.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

enum UndoId : int32_t {
    kGapBelowStaveId = TypeCode::Bar * 1000,
    kMakesStaveVisibleId,
};

} // namespace

// Both are kept as plain pointers and not owned, so they have to outlive their use here. Index,
// length and start are read from the spacing at each call and follow its changes.
Bar::Bar(StaveBase& stave, BarSpacing& spacing) : stave_(&stave), spacing_(&spacing) {}

Bar::~Bar() = default;

int Bar::GetIndex() const {
    return spacing_->BarNum();
}

int Bar::GetLength() const {
    return spacing_->GetBarLength();
}

int32_t Bar::GetStartPosition() const {
    return spacing_->GetStartPosition();
}

BarEditContext Bar::Context(const EditContext& edit) const {
    return BarEditContext(edit, GetIndex(), stave_);
}

Item* Bar::AddItem(std::shared_ptr<Item> item, bool replaceEqual) {
    // Going behind items of equal key keeps them in order of arrival, which also lets Resort
    // preserve their relative order.
    int place = items_.FindPlaceBehind(item->SortKey());
    if (replaceEqual) {
        const int first = items_.FindPlaceBefore(item->SortKey());
        if (first != place) items_.Detach(place = first);
    }
    return PutIn(std::move(item), place);
}

// Everything that enters the bar comes through here, and leaves through TakeOut.
Item* Bar::PutIn(std::shared_ptr<Item> item, int index) {
    item->bar_ = this;
    item->SetUsesStyles(true);
    NoteContentChange(*item);
    if (item->TypeId() == TypeCode::StaveTypeChange) hasStaveTypeChanges_ = true;
    if (item->TypeId() == TypeCode::Tuplet) ++tupletCount_;
    // Taken before the move, which leaves the shared pointer empty.
    Item* added = item.get();
    items_.InsertAt(std::move(item), index);
    return added;
}

std::shared_ptr<Item> Bar::TakeOut(int index) {
    std::shared_ptr<Item> item = items_.Detach(index);
    item->bar_ = nullptr;
    item->SetUsesStyles(false);
    NoteContentChange(*item);
    // Another change may remain, so the bar is searched again, after the detaching so that the
    // removed item is not found.
    if (item->TypeId() == TypeCode::StaveTypeChange) hasStaveTypeChanges_ = HasStaveTypeChange();
    if (item->TypeId() == TypeCode::Tuplet) --tupletCount_;
    return item;
}

void Bar::NoteContentChange(const Item& item) {
    const bool reachesOn = item.ChangesDrawState(static_cast<int16_t>(GetLength()));
    if (reachesOn) MarkDrawStateUnknown();
    // A rehearsal mark makes the stave's states invalid without touching this bar's own count of
    // draw state changes.
    const bool isCounted = item.TypeId() == TypeCode::RehearsalMark;
    if (reachesOn || isCounted || item.AffectsStaveStates()) stave_->InvalidateStates(GetIndex());
}

// Insertion calls this before the item is in the bar, detaching while it is still there, so the
// item has to come as an argument.
void Bar::NoteItemChange(const Item& item, const EditContext& edit) {
    ChangedBars& changes = edit.Changes();
    RedrawBarsOf(item, *this, changes);
    NoteMultirestChange(*this, item, changes);
    if (TakesRoom(item)) changes.AddRespacedBar(GetIndex());
    if (item.AffectsStaveStates()) RespaceAfterSign(*this, item.TypeId(), changes);
    if (item.ChangesPlayback() || item.GetRepeatMarker()) changes.SetPlaybackChanged();
    if (item.TypeId() == TypeCode::StaveTypeChange) changes.SetStaveTypesChanged(true);
}

void Bar::Resort() {
    ItemList unsorted = std::move(items_);
    items_ = ItemList();
    for (std::shared_ptr<Item>& item : unsorted.Copy())
        AddItem(std::move(item));
}

void Bar::DeleteItemNoUndo(Item& item) {
    TakeOut(items_.IndexOf(&item));
}

Item* Bar::InsertItemAt(std::shared_ptr<Item> item, int index, const EditContext& edit) {
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<BarItemAction>(Action::Kind::Added, *this, item, index));
    NoteItemChange(*item, edit);
    return PutIn(std::move(item), index);
}

std::shared_ptr<Item> Bar::DetachItem(Item& item, const EditContext& edit) {
    const int index = items_.IndexOf(&item);
    // IndexOf gives the count for an item that is not in this bar; then nothing is reported or
    // recorded.
    if (index == items_.Count()) return nullptr;
    NoteItemChange(item, edit);
    std::shared_ptr<Item> detached = TakeOut(index);
    if (edit.IsRecording())
        edit.AddAction(
            std::make_unique<BarItemAction>(Action::Kind::Removed, *this, detached, index));
    return detached;
}

void Bar::RemoveItem(Item& item, const EditContext& edit) {
    // This comes first, while the item surely exists: without recording, the pointer below may be
    // its last owner, and the item then dies when this returns.
    stave_->GetMusic().GetSelectionList().RemoveItem(item, edit);
    const std::shared_ptr<Item> removed = DetachItem(item, edit);
}

// A start repeat stands beside an end repeat, so barlines say themselves whether they can share a
// position; other kinds replace whatever is like them.
void Bar::RemoveLikeItems(Item& item, const EditContext& edit) {
    // Walks a copy, because RemoveItem changes the list; the copied pointers also keep each item
    // alive during its removal.
    for (const std::shared_ptr<Item>& other : items_.Copy()) {
        if (other->Position() > item.Position()) break;
        const bool alike = other->TypeId() == item.TypeId() && other->Voices() == item.Voices() &&
                           other->Position() == item.Position();
        const bool standsBeside = item.TypeId() == TypeCode::SpecialBarline &&
                                  (item.CanShareBarWith(*other) || other->CanShareBarWith(item));
        if (!alike || standsBeside) continue;
        item.TakeOverReplaced(edit, stave_->GetMusic(), *other, GetIndex());
        RemoveItem(*other, edit);
    }
}

Item* Bar::InsertItem(std::shared_ptr<Item> item, const EditContext& edit, bool replaceLikeItems) {
    if (replaceLikeItems) RemoveLikeItems(*item, edit);
    // Looked up after the removals, which shift indices: with a replaced item at 3, place 5
    // becomes 4.
    const int place = items_.FindSortedPlace(*item, edit);
    return InsertItemAt(std::move(item), place, edit);
}

Item* Bar::AddItemUndoable(std::shared_ptr<Item> item, const EditContext& edit) {
    // Read beforehand, since arguments are evaluated in no fixed order and the move could empty
    // the pointer first.
    const bool replaces = item->ReplacesLikeItems();
    return InsertItem(std::move(item), edit, replaces);
}

Item* Bar::ReinsertItem(std::shared_ptr<Item> item, const EditContext& edit) {
    return AddItemUndoable(std::move(item), edit);
}

void Bar::SetGapBelowStave(StaveGap gap, const EditContext& edit) {
    if (!ChangesPartValue(gapBelowStave_, gap, edit)) return;
    edit.Changes().AddRedrawStave(GetIndex());
    StorePartValue(*this, gapBelowStave_, gap, kGapBelowStaveId, Context(edit), DrawAgain::Nothing);
}

void Bar::ChangeGapBelowStave(StaveGap gap, const PartIdSet& parts, const EditContext& edit) {
    const StaveGap old = gapBelowStave_.Default();
    if (edit.part == kFullScore && gap != old) {
        // Parts without a value of their own get the old one before the default changes, or they
        // would follow it. When the default goes from 0 to 40, such a part stores 0, while one
        // with its own 25 is skipped.
        for (int32_t part : parts) {
            if (gapBelowStave_.HasOverride(part)) continue;
            PartSelection selection(part);
            selection.force = true;
            SetGapBelowStave(old, EditContext(selection, edit));
        }
    }
    EditContext forced(edit);
    forced.force = true;
    SetGapBelowStave(gap, forced);
}

void Bar::SetMakesStaveVisible(bool visible, const EditContext& edit) {
    if (!ChangesPartValue(makesStaveVisible_, visible, edit)) return;
    edit.Changes().AddRedrawStave(GetIndex());
    StorePartValue(*this, makesStaveVisible_, visible, kMakesStaveVisibleId, Context(edit),
                   DrawAgain::Nothing);
}

void Bar::ChangeMakesStaveVisible(bool visible, const EditContext& edit) {
    SetMakesStaveVisible(visible, edit);
    // Undoing the bar's value goes through SetMakesStaveVisible and so does not reach these items.
    for (Item* item : items_)
        if (item->FollowsBarVisibility()) item->TakeBarVisibility(visible, Context(edit));
}

bool Bar::ChangesDrawState() const {
    // Counts only when the number is unknown. As 300 changes are stored as 255, the unknown mark,
    // such a bar is counted at each call, but the answer is still right because 255 is above 0.
    if (drawStateChanges_ == kUnknownCount) drawStateChanges_ = CountDrawStateChanges();
    return drawStateChanges_ > 0 || hasStaveTypeChanges_;
}

uint8_t Bar::CountDrawStateChanges() const {
    const auto length = static_cast<int16_t>(GetLength());
    const auto count = std::count_if(items_.begin(), items_.end(), [&](const Item* item) {
        return item->ChangesDrawState(length);
    });
    return static_cast<uint8_t>(std::min<int>(static_cast<int>(count), kUnknownCount));
}

// Uses the ordinary setters, so going back also reports the stave for redrawing.
void Bar::ApplyUndoValue(int32_t id, const PropertyValue& value, const BarEditContext& context) {
    switch (id) {
    case kGapBelowStaveId:
        return SetGapBelowStave(value.AsRecord<StaveGap>(), context);
    case kMakesStaveVisibleId:
        return SetMakesStaveVisible(value.AsBool(), context);
    default:
        return Editable::ApplyUndoValue(id, value, context);
    }
}
