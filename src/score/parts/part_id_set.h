/*
 * Keeps part numbers in one ascending vector without duplicates, which Insert and Remove maintain
 * and the binary search in Contains depends on.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// A small sorted set of part numbers.
class PartIdSet {
public:
    PartIdSet() = default;
    PartIdSet(std::initializer_list<int32_t> parts) {
        for (int32_t part : parts)
            Insert(part);
    }

    void Insert(int32_t part) {
        auto place = std::lower_bound(parts_.begin(), parts_.end(), part);
        if (place == parts_.end() || *place != part) parts_.insert(place, part);
    }
    void Remove(int32_t part) {
        auto place = std::lower_bound(parts_.begin(), parts_.end(), part);
        if (place != parts_.end() && *place == part) parts_.erase(place);
    }
    bool Contains(int32_t part) const {
        return std::binary_search(parts_.begin(), parts_.end(), part);
    }
    int Count() const { return static_cast<int>(parts_.size()); }
    bool IsEmpty() const { return parts_.empty(); }

    // Iteration is read-only, so callers cannot upset the order.
    auto begin() const { return parts_.begin(); }
    auto end() const { return parts_.end(); }
    // Comparing the vectors is enough, as the order of insertion leaves no trace: {3, 1} and {1,
    // 3, 3} are both stored as 1, 3.
    bool operator==(const PartIdSet&) const = default;

private:
    std::vector<int32_t> parts_;
};
