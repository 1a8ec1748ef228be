#pragma once

#include "score/part_selection.h"

#include <cstdint>

class BarEditContext;
class EditContext;
class ItemCreateSpec;
class ItemTypeSet;
class MusicOptions;
class PartIdSet;
class PropertyValue;
class ScoreOutStream;
class String;
class UserPropertyRange;
struct EditableTypeOptions;
struct PositionSteps;

// The base of every object of a score: it has a type, writes itself to a score file, takes back
// recorded values on undo, and shows its properties by name (to scripts) and by number (to tools,
// the keypad and the properties window).
class Editable {
public:
    virtual ~Editable() = default;

    // The code of the class in the table of type names (type_codes.h).
    virtual int TypeId() const = 0;
    const PositionSteps& TypeInfo() const;

    virtual void Serialize(ScoreOutStream&) const {}

    // Undo hands the old value back, with the id that the setter recorded it under.
    virtual void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                     const BarEditContext& context);
    // The same for a value that belongs to one part; the context names the part.
    virtual void ApplyUndoValue(int32_t id, const PropertyValue& value,
                                const BarEditContext& context);

    virtual bool IsHiddenIn(const PartSelection&) const { return false; }
    virtual uint32_t DrawColour(const PartSelection& part, bool highlighted, bool ignoreOwn) const;
    virtual bool IsRhythmic() const { return false; }
    virtual bool IsLine() const { return false; }
    virtual bool IsText() const { return false; }
    virtual bool IgnoresPartDy() const { return false; }

    // Where a new object of this type is placed, in 1/32 spaces.
    virtual const EditableTypeOptions& DefaultPosition(const MusicOptions& rules) const;
    virtual int16_t DefaultDx(const PartSelection& part, const MusicOptions& rules) const;
    virtual int16_t DefaultDy(const PartSelection& part, const MusicOptions& rules) const;

    virtual ItemTypeSet GetUserPropertyIds() const;
    virtual UserPropertyRange GetUserPropertyRange(int id, const PartSelection& part) const;
    virtual ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const;
    virtual void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context);

    virtual bool SetProperty(const String& name, const PropertyValue& value,
                             const BarEditContext& context);
    virtual bool GetProperty(const String& name, PropertyValue& value) const;
};
