#pragma once

#include "score/bit_mask192.h"
#include "score/editable.h"

#include <cstdint>

class Bar;
class Item;
class Music;
class StaveBase;

// An object of a selection: an item with its bar and stave, or a bar itself, and which of its parts
// are selected (note_rest.h numbers those of chords; bit 0 is most others as a whole).
//
// Entries that a walk over a passage hands out are detached: they stand for nothing that is kept,
// and changes of them are not recorded.
class Selection : public Editable {
public:
    Selection(StaveBase* stave, Bar* bar, Editable* item, const BitMask192& mask,
              bool detached = false)
        : mask_(mask), item_(item), bar_(bar), stave_(stave), detached_(detached) {}
    Selection(const Selection& other)
        : Selection(other.stave_, other.bar_, other.item_, other.mask_) {}
    Selection& operator=(const Selection& other);
    int TypeId() const override { return TypeCode::Selection; }

    Editable* GetObject() const { return item_; }
    Item* GetItem() const; // null when it is no item of a bar
    Bar* GetBar() const { return bar_; }
    StaveBase* GetStave() const { return stave_; }
    const BitMask192& GetMask() const { return mask_; }
    bool IsBarItem() const;
    bool IsEmpty() const { return mask_.IsEmpty(); }
    int GetStaveNumber(const Music& music) const; // 0 without a stave
    int GetBarNumber() const;
    bool Equals(const Selection& other) const;

    void Rebind(StaveBase* stave, Bar* bar, Editable* item, const BitMask192& mask);

    void SetMask(const BitMask192& mask, const BarEditContext& context);
    void SetBit(int bit, const BarEditContext& context);
    void ClearBit(int bit, const BarEditContext& context);
    void ToggleBit(int bit, const BarEditContext& context);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

private:
    void RecordBit(int32_t id, int bit, const BarEditContext& context);

    BitMask192 mask_;
    Editable* item_;
    Bar* bar_;
    StaveBase* stave_;
    bool detached_;
};
