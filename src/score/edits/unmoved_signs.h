#pragma once

#include "score/edits/moved_signs.h"

#include <cstddef>
#include <memory>
#include <vector>

class EditContext;
class Item;
class Music;

// Signs keep the height that their style gave them. While styles and default positions change,
// those that nobody has moved go along: else they would count as moved, and stand on the notes.
class UnmovedSigns {
public:
    explicit UnmovedSigns(const Music& music); // as they stand before the change
    // Staves get the room that signs need with their new look.
    void Follow(const EditContext& edit) const;

private:
    void Add(Item& item);

    const Music& music_;
    MovedSigns moved_;
    struct Sign {
        std::shared_ptr<Item> item;
        size_t place = 0; // of a text: which of those that its style has
    };
    std::vector<Sign> signs_;
};
