#pragma once

#include "score/item_create_spec.h"
#include "score/part_selection.h"

#include <array>

class MusicSelectionList;
class Selection;

// Which numbered properties the selected objects have, and what they have in common: the properties
// window and the keypad show it. MusicSelectionList keeps the latest answer.
class CommonProperties {
public:
    enum class State : uint8_t { Missing, Mixed, Common };

    CommonProperties() = default;
    CommonProperties(const MusicSelectionList& selection, const PartSelection& part);

    State GetState(int id) const { return properties_[id].state; }
    // The common value; of switches, those that are on everywhere.
    const ItemCreateSpec& GetValue(int id) const { return properties_[id].value; }

private:
    struct Property {
        State state = State::Missing;
        bool isSettled = false; // no further object can change it
        ItemCreateSpec value;
    };

    void TakeBar(const MusicSelectionList& selection, const PartSelection& part);
    void TakeObject(const Selection& entry, const PartSelection& part);
    void TakeNotes(const Selection& entry, const PartSelection& part);
    void Merge(int id, const ItemCreateSpec& value);

    std::array<Property, ItemCreateSpec::kNoProperty> properties_;
    int settledCount_ = 0;
};
