#pragma once

#include "score/bit_mask192.h"
#include "score/editable.h"

#include <cstdint>
#include <memory>

class Bar;
class Item;
class Music;
class StaveBase;

// An object of a selection: an item with its bar and stave, or a bar itself, and which of its parts
// are selected (note_rest.h numbers those of chords; bit 0 is most others as a whole).
//
// Only changes of entries that the list keeps are recorded: undo records share those with it. The
// ones that a walk over a passage hands out stand for nothing that is kept.
class Selection : public Editable, public std::enable_shared_from_this<Selection> {
public:
    Selection(StaveBase* stave, Bar* bar, Editable* item, const BitMask192& mask)
        : mask_(mask), item_(item), bar_(bar), stave_(stave) {}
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

    // A note that was typed over a barline is several tied ones, and the last of them is selected:
    // this many. One that is selected by hand stands for itself.
    int GetTypedPieces() const { return typedPieces_; }
    void SetTypedPieces(int pieces) { typedPieces_ = pieces; }

    void Rebind(StaveBase* stave, Bar* bar, Editable* item, const BitMask192& mask);

    void SetMask(const BitMask192& mask, const EditContext& edit);
    void SetBit(int bit, const EditContext& edit);
    void ToggleBit(int bit, const EditContext& edit);

private:
    BitMask192 mask_;
    Editable* item_;
    Bar* bar_;
    StaveBase* stave_;
    int typedPieces_ = 1;
};
