#pragma once

#include "score/items/as.h"
#include "score/items/type_codes.h"
#include "score/parts/part_selection.h"

#include <cstdint>

class BarEditContext;
class BitMask192;
class EditContext;
class ItemCreateSpec;
class ItemTypeSet;
class Music;
class MusicOptions;
class PartIdSet;
class PropertyValue;
class ScoreInStream;
class ScoreOutStream;
class StaveState;
class String;
struct EditableTypeOptions;
struct PositionSteps;

// The base of every object of a score: it has a type, writes itself to a score file, takes back
// recorded values on undo, and shows its properties by number (to tools, the keypad and the
// properties window).
class Editable {
public:
    virtual ~Editable() = default;

    // Its code in the table of type names (type_codes.h).
    virtual int TypeId() const = 0;
    const WChar* TypeName() const { return TypeNameFromCode(TypeId()); }
    // How far objects of the type move when they are dragged or nudged.
    const PositionSteps& TypeInfo() const;

    virtual void Serialize(ScoreOutStream&) const {}

    // Undo hands the old value back, with the id that the setter recorded it under. What a class
    // doesn't know itself it leaves to its base, so that an id that nobody knows is reported here.
    virtual void ApplyPlainUndoValue(int32_t id, const PropertyValue&, const BarEditContext&);
    // The same for a value that belongs to one part; the context names the part.
    virtual void ApplyUndoValue(int32_t id, const PropertyValue&, const BarEditContext&);

    virtual bool IsHiddenIn(const PartSelection&) const { return false; }
    // 0x00RRGGBB; 0 is the ordinary ink.
    virtual uint32_t DrawColour(const PartSelection& part, bool highlighted, bool ignoreOwn) const;
    // Whether a part of the object (a note, a tie end; 0 for the whole) has values of its own in
    // the part, or, for the full score, in any part that still exists.
    virtual bool DiffersInParts(const PartSelection&, const Music&, int /*index*/) const {
        return false;
    }
    virtual bool IsRhythmic() const { return false; }
    virtual bool IsLine() const { return false; }
    virtual bool IsText() const { return false; }
    virtual bool IgnoresPartDy() const { return false; }

    // Where a new object of this type is placed, in 1/32 spaces.
    virtual const EditableTypeOptions& DefaultPosition(const MusicOptions& rules) const;
    int16_t DefaultDx(const PartSelection& part, const MusicOptions& rules) const;
    int16_t DefaultDy(const PartSelection& part, const MusicOptions& rules) const;

    // What the editing commands do to the selected parts of an object.
    virtual void ResetPosition(const BitMask192& /*selected*/, const StaveState&,
                               const BarEditContext&, bool /*horizontal*/, bool /*vertical*/) {}
    virtual void ResetDesign(const BitMask192& /*selected*/, const BarEditContext&) {}

    virtual ItemTypeSet GetUserPropertyIds() const;
    virtual ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const;
    virtual void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context);
};
