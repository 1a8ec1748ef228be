#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class EditContext;
class Item;
class Music;
struct PartSelection;

// Whether edits leave a sign where somebody put it. Syllables find each other by their height, and
// segnos and codas have some play: they never count.
bool StaysWhereMoved(const Item& item, const PartSelection& view, int place = 0);

// Signs that somebody placed stay there, whatever comes their way. Whether one was moved shows in
// its height alone. So when styles and default positions change, one that comes to stand exactly
// where new ones go would begin to give way as those do.
class MovedSigns {
public:
    explicit MovedSigns(const Music& music); // as they stand before the change
    // Moves those by 1/32 space, which nobody sees.
    void KeepMoved(const EditContext& edit) const;

private:
    struct Sign {
        std::shared_ptr<Item> item;
        int32_t part;
        int place; // of an object of the whole system
    };
    void Add(Item& item);

    const Music& music_;
    std::vector<Sign> signs_;
};
