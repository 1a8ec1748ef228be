#include "score/selection/selection.h"

#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/item.h"
#include "score/music.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// Undoing the one is doing the other.
enum UndoId : int32_t {
    kSetBitId = TypeCode::Selection * 1000,
    kClearBitId,
    kToggleBitId,
    kMaskId
};

} // namespace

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
    if (item_ && item_->TypeId() == TypeCode::BarSpacing) {
        const int bar = static_cast<const BarSpacing*>(item_)->BarNum();
        return mask_.Test(1) ? std::max(bar - 1, 0) : bar;
    }
    return bar_ ? bar_->GetIndex() : 0;
}

bool Selection::Equals(const Selection& other) const {
    return mask_ == other.mask_ && item_ == other.item_ && bar_ == other.bar_ &&
           stave_ == other.stave_;
}

void Selection::RecordBit(int32_t id, int bit, const BarEditContext& context) {
    if (!detached_) RecordProperty(*this, id, bit, context);
}

void Selection::SetMask(const BitMask192& mask, const BarEditContext& context) {
    if (!detached_) RecordProperty(*this, kMaskId, mask_, context);
    mask_ = mask;
}

void Selection::SetBit(int bit, const BarEditContext& context) {
    if (mask_.Test(bit)) return;
    RecordBit(kClearBitId, bit, context);
    mask_.Set(bit);
}

void Selection::ClearBit(int bit, const BarEditContext& context) {
    if (!mask_.Test(bit)) return;
    RecordBit(kSetBitId, bit, context);
    mask_.Clear(bit);
}

void Selection::ToggleBit(int bit, const BarEditContext& context) {
    RecordBit(kToggleBitId, bit, context);
    mask_.Toggle(bit);
}

void Selection::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                    const BarEditContext& context) {
    switch (id) {
    case kSetBitId:
        return SetBit(value.AsInt(), context);
    case kClearBitId:
        return ClearBit(value.AsInt(), context);
    case kToggleBitId:
        return ToggleBit(value.AsInt(), context);
    case kMaskId:
        return SetMask(value.AsRecord<BitMask192>(), context);
    default:
        return;
    }
}
