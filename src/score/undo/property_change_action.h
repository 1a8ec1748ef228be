#pragma once

#include "score/items/property_value.h"
#include "score/parts/part_selection.h"
#include "score/undo/action.h"

class Editable;

// The undo record of one changed property: hands the old value back to the object, which sets it
// like any other value. The id is the object's type code * 1000 + n; set_property.h makes these.
class PropertyChangeAction : public Action {
public:
    PropertyChangeAction(Editable& target, int32_t id, PropertyValue oldValue, uint16_t bar)
        : Action(Kind::Changed), target_(target), id_(id), oldValue_(std::move(oldValue)),
          bar_(bar) {}

    void Undo(const EditContext& context) override;

protected:
    Editable& target_;
    int32_t id_;
    PropertyValue oldValue_;
    uint16_t bar_;
};

// The same for the value of one part.
class PartPropertyChangeAction : public PropertyChangeAction {
public:
    // Without a value of its own, the part follows the full score again after the undo.
    PartPropertyChangeAction(Editable& target, int32_t id, PropertyValue oldValue, uint16_t bar,
                             int32_t part, bool hadOwnValue)
        : PropertyChangeAction(target, id, std::move(oldValue), bar), part_(part),
          hadOwnValue_(hadOwnValue) {}

    void Undo(const EditContext& context) override;

private:
    int32_t part_;
    bool hadOwnValue_;
};
