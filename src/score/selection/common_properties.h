#pragma once

#include "score/items/user_property.h"
#include "score/parts/part_selection.h"
#include "score/selection/music_selection_list.h"

#include <array>
#include <vector>

class EditContext;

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
    friend class CommonPropertiesSearch;

    struct Property {
        State state = State::Missing;
        bool isSettled = false;
        ItemCreateSpec value;
    };

    void Start(const MusicSelectionList& selection, const PartSelection& part);
    void TakeBar(const MusicSelectionList& selection, const PartSelection& part);
    void TakeObject(const Selection& entry, const EditContext& view);
    void TakeNoteRest(const Selection& entry, const EditContext& view);
    void Merge(int id, const ItemCreateSpec& value);
    void DropSettledIds();

    std::array<Property, UserProperty::Count> properties_;
    // Those that further objects can change, of a whole object and of a single note: a selection
    // can hold all notes of a big score.
    std::vector<uint8_t> openIds_;
    std::vector<uint8_t> openNoteIds_;
    bool hasNewlySettled_ = false;
};

// Asks a selection of any size, a little at a time: the user can go on meanwhile. After a change of
// the selection or of the music another one begins.
class CommonPropertiesSearch {
public:
    CommonPropertiesSearch(const MusicSelectionList& selection, const PartSelection& part);

    bool Continue(int milliseconds); // true: all are asked
    const CommonProperties& GetProperties() const { return properties_; }

private:
    PartSelection part_;
    MusicSelectionListIterator walk_;
    CommonProperties properties_;
};
