/*
 * Ties an object to its stave, its bar and the mask of its selected parts. SetBit and ToggleBit
 * change a copy of the mask and hand it to SetMask, the one place that records a change for undo.
 * Rebind records nothing, so that a walk can use one entry again and again.
 */
#include "score/selection/selection.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/selection/selection_actions.h"

#include <algorithm>

Selection& Selection::operator=(const Selection& other) {
    Rebind(other.stave_, other.bar_, other.item_, other.mask_);
    return *this;
}

void Selection::Rebind(StaveBase* stave, Bar* bar, Editable* item, const BitMask192& mask) {
    mask_ = mask;
    item_ = item;
    bar_ = bar;
    stave_ = stave;
}

bool Selection::IsBarItem() const {
    return item_ && IsItemType(item_->TypeId());
}

Item* Selection::GetItem() const {
    return IsBarItem() ? static_cast<Item*>(item_) : nullptr;
}

int Selection::GetStaveNumber(const Music& music) const {
    return stave_ ? music.GetStaveNumber(*stave_) : 0;
}

// The gap before a bar is an object of the bar after it.
int Selection::GetBarNumber() const {
    if (const auto* spacing = As<BarSpacing>(item_)) {
        const int bar = spacing->BarNum();
        // With the left indent selected, the spacing of bar 5 answers 4; that of bar 0 stays at 0.
        return mask_.Test(BarSpacing::LeftIndent) ? std::max(bar - 1, 0) : bar;
    }
    return bar_ ? bar_->GetIndex() : 0;
}

bool Selection::Equals(const Selection& other) const {
    return mask_ == other.mask_ && item_ == other.item_ && bar_ == other.bar_ &&
           stave_ == other.stave_;
}

void Selection::SetMask(const BitMask192& mask, const EditContext& edit) {
    if (mask == mask_) return;
    // The lock gives null for an entry that no shared_ptr owns, such as one on the stack: its mask
    // changes without a record. The record takes the old mask, so it must be made before the
    // assignment below.
    if (std::shared_ptr<Selection> self = weak_from_this().lock(); self && edit.IsRecording())
        edit.AddAction(std::make_unique<SelectionMaskAction>(std::move(self), mask_));
    mask_ = mask;
}

void Selection::SetBit(int bit, const EditContext& edit) {
    BitMask192 mask = mask_;
    mask.Set(bit);
    SetMask(mask, edit);
}

void Selection::ToggleBit(int bit, const EditContext& edit) {
    BitMask192 mask = mask_;
    mask.Toggle(bit);
    SetMask(mask, edit);
}
