/*
 * Keeps the entries of a list in a vector and searches them. Both searches go through Find, which
 * walks once round the list from a given entry. Order and likeness are judged by CompareString in
 * the user's locale, not by character codes.
 */
#include "platform/controls/item_list.h"

#include <algorithm>
#include <cstddef>

#include "platform/base.h"

namespace platform {

namespace {

// The lengths are passed along because a view need not end in a null character.
int Compare(std::u16string_view a, std::u16string_view b, DWORD flags) {
    return CompareString(LOCALE_USER_DEFAULT, flags, a.data(), static_cast<int>(a.size()), b.data(),
                         static_cast<int>(b.size()));
}

} // namespace

void ItemList::Insert(int index, Item item) {
    // An index out of range is pulled in: -5 inserts at the top, one beyond the end appends.
    items_.insert(items_.begin() + std::clamp(index, 0, Count()), std::move(item));
}

int ItemList::PlaceFor(std::u16string_view text) const {
    const auto isBefore = [](std::u16string_view wanted, const Item& item) {
        return Compare(wanted, item.text, 0) == CSTR_LESS_THAN;
    };
    // This is a binary search, so the place is right only while the entries are in this same
    // order.
    return static_cast<int>(std::upper_bound(items_.begin(), items_.end(), text, isBefore) -
                            items_.begin());
}

void ItemList::Delete(int index) {
    items_.erase(items_.begin() + index);
}

template <typename Matches>
int ItemList::Find(int after, Matches matches) const {
    // With four entries and after = 2 the order is 3, 0, 1, 2, so the starting entry comes last
    // and is found again if it alone matches. In an empty list the loop does not run and nothing
    // is divided by zero.
    const int first = Has(after) ? after + 1 : 0;
    for (int i = 0; i < Count(); ++i) {
        const int index = (first + i) % Count();
        if (matches((*this)[index].text)) return index;
    }
    return -1;
}

int ItemList::FindWhole(std::u16string_view text, int after) const {
    // "p" and "P" may stand in one list.
    const int exact = Find(after, [&](const std::u16string& each) { return each == text; });
    // An exact match anywhere beats a nearer one that differs in case.
    if (exact >= 0) return exact;
    return Find(after, [&](const std::u16string& each) {
        return Compare(each, text, NORM_IGNORECASE) == CSTR_EQUAL;
    });
}

int ItemList::FindStart(std::u16string_view start, int after) const {
    return Find(after, [&](const std::u16string& each) {
        const std::u16string_view beginning = std::u16string_view(each).substr(0, start.size());
        return Compare(beginning, start, NORM_IGNORECASE) == CSTR_EQUAL;
    });
}

} // namespace platform
