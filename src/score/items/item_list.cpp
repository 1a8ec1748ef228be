/*
 * Keeps the shared items of a bar in a vector and finds places in it by binary search. The
 * searches only work while the items stand in ascending order of SortKey and position. InsertAt
 * does not check that order, so a caller gets the place from FindSortedPlace or its like first.
 */
#include "score/items/item_list.h"

#include "score/items/item.h"

#include <algorithm>

ItemList::ItemList() = default;
ItemList::~ItemList() = default;
ItemList::ItemList(ItemList&&) noexcept = default;
ItemList& ItemList::operator=(ItemList&&) noexcept = default;

int ItemList::IndexOf(const Item* item) const {
    const auto place = std::find_if(items_.begin(), items_.end(),
                                    [&](const auto& kept) { return kept.get() == item; });
    return static_cast<int>(place - items_.begin());
}

// IndexOf gives Count() for an item that is not here, which becomes null.
std::shared_ptr<Item> ItemList::Share(const Item* item) const {
    const int index = IndexOf(item);
    return index < Count() ? items_[index] : nullptr;
}

void ItemList::InsertAt(std::shared_ptr<Item> item, int index) {
    items_.insert(items_.begin() + std::min(index, Count()), std::move(item));
}

std::shared_ptr<Item> ItemList::Detach(int index) {
    // The pointer is moved out before its slot is erased, so the item lives on with the caller.
    // The index must be a valid one.
    std::shared_ptr<Item> item = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    return item;
}

void ItemList::Clear() {
    items_.clear();
}

// With the keys 10, 20, 20, 30, the key 20 gives 3 here and 1 in FindPlaceBefore: the two enclose
// the equal items.
int ItemList::FindPlaceBehind(int32_t sortKey) const {
    const auto place =
        std::upper_bound(items_.begin(), items_.end(), sortKey,
                         [](int32_t key, const auto& item) { return key < item->SortKey(); });
    return static_cast<int>(place - items_.begin());
}

int ItemList::FindPlaceBefore(int32_t sortKey) const {
    const auto place =
        std::lower_bound(items_.begin(), items_.end(), sortKey,
                         [](const auto& item, int32_t key) { return item->SortKey() < key; });
    return static_cast<int>(place - items_.begin());
}

int ItemList::FindSortedPlace(const Item& item, const PartSelection& part) const {
    const int32_t key = item.SortKey();
    const int behind = FindPlaceBehind(key);
    if (!item.UsesDxTieBreak()) return behind;
    // Only items with the same key are walked. Where these have Dx -40 and -10, a new one with -20
    // goes before the -10; one with an equal Dx goes behind it.
    for (int i = FindPlaceBefore(key); i < behind; ++i) {
        const Item& other = *items_[i];
        // Grace notes come before their note.
        if (other.IsMainRhythm()) return i;
        if (other.UsesDxTieBreak() && other.GetDx(part) > item.GetDx(part)) return i;
    }
    return behind;
}

int ItemList::FindFirstAtOrAfter(int16_t position) const {
    const auto place = std::lower_bound(
        items_.begin(), items_.end(), position,
        [](const auto& item, int16_t wanted) { return item->Position() < wanted; });
    return static_cast<int>(place - items_.begin());
}
