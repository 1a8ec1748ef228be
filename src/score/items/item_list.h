#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <vector>

class Item;
struct PartSelection;

// The items of a bar in their order. An item is shared with the undo records that can bring it
// back, so it stays alive after it left its bar while an undo step needs it.
class ItemList {
public:
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = Item*;
        using difference_type = std::ptrdiff_t;
        using pointer = Item* const*;
        using reference = Item*;

        Iterator() = default;
        explicit Iterator(const std::shared_ptr<Item>* place) : place_(place) {}
        Item* operator*() const { return place_->get(); }
        Iterator& operator++() {
            ++place_;
            return *this;
        }
        Iterator operator++(int) { return Iterator(place_++); }
        bool operator==(const Iterator&) const = default;

    private:
        const std::shared_ptr<Item>* place_ = nullptr;
    };

    ItemList();
    ~ItemList();
    ItemList(ItemList&&) noexcept;
    ItemList& operator=(ItemList&&) noexcept;

    // The list must not change during the walk: copy it (Copy) when the walk edits the bar.
    Iterator begin() const { return Iterator(items_.data()); }
    Iterator end() const { return Iterator(items_.data() + items_.size()); }
    std::vector<std::shared_ptr<Item>> Copy() const { return items_; }

    int Count() const { return static_cast<int>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    Item* At(int index) const { return index < Count() ? items_[index].get() : nullptr; }
    int IndexOf(const Item* item) const; // Count() when it is not in the list
    bool Contains(const Item* item) const { return IndexOf(item) != Count(); }
    std::shared_ptr<Item> Share(const Item* item) const;

    void Append(std::shared_ptr<Item> item) { items_.push_back(std::move(item)); }
    void InsertAt(std::shared_ptr<Item> item, int index);
    std::shared_ptr<Item> Detach(int index);
    void Clear();

    // Before, and behind, the items that sort like the key.
    int FindPlaceBefore(int32_t sortKey) const;
    int FindPlaceBehind(int32_t sortKey) const;
    // Where items of equal order keep their Dx order for the part; grace notes for instance.
    int FindSortedPlace(const Item& item, const PartSelection& part) const;
    int FindFirstAtOrAfter(int16_t position) const; // Count() when there is none

private:
    std::vector<std::shared_ptr<Item>> items_;
};
