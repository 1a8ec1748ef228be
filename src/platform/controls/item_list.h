#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/types.h"

namespace platform {

// The entries of a list box or combo box.
class ItemList {
public:
    struct Item {
        std::u16string text;
        LPARAM data = 0;
        bool isSelected = false;
    };

    int Count() const { return static_cast<int>(items_.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    Item& operator[](int index) { return items_[static_cast<size_t>(index)]; }
    const Item& operator[](int index) const { return items_[static_cast<size_t>(index)]; }

    void Insert(int index, Item item);
    int PlaceFor(std::u16string_view text) const; // behind its equals, in dictionary order
    void Delete(int index);
    void Clear() { items_.clear(); }
    // Looks behind `after` first and then from the top, case ignored; -1 when there is none.
    int FindWhole(std::u16string_view text, int after) const;
    int FindStart(std::u16string_view start, int after) const;

private:
    template <typename Matches>
    int Find(int after, Matches matches) const;

    std::vector<Item> items_;
};

} // namespace platform
