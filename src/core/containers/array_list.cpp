/*
 * Manages one block of untyped pointers. Reserve is the place that allocates it, and copying,
 * appending and inserting all reach it; removing closes the gap but keeps the capacity.
 */
#include "core/containers/array_list.h"

#include <algorithm>
#include <cstring>

AList::AList(int capacity, int growBy) : growBy_(growBy) {
    Reserve(capacity);
}

AList::AList(const AList& other) : growBy_(other.growBy_) {
    Reserve(other.count_);
    std::copy_n(other.items_, other.count_, items_);
    count_ = other.count_;
}

AList::AList(AList&& other) noexcept : growBy_(other.growBy_) {
    Swap(other);
}

AList::~AList() {
    delete[] items_;
}

AList& AList::operator=(const AList& other) {
    // Copied before anything changes, so a failed allocation leaves this array as it was.
    AList copy(other);
    Swap(copy);
    return *this;
}

AList& AList::operator=(AList&& other) noexcept {
    Swap(other);
    return *this;
}

void AList::Swap(AList& other) {
    std::swap(items_, other.items_);
    std::swap(count_, other.count_);
    std::swap(capacity_, other.capacity_);
    std::swap(growBy_, other.growBy_);
}

void AList::Reserve(int capacity) {
    if (capacity <= capacity_) return;
    void** items = new void*[static_cast<size_t>(capacity)];
    std::copy_n(items_, count_, items);
    delete[] items_;
    items_ = items;
    capacity_ = capacity;
}

void AList::Grow() {
    // With a step of 4, capacity 4 becomes 8, but 20 becomes 30, since half is more than the step.
    // The 1 lets an empty array with step 0 grow.
    const int least = growBy_ > 0 ? growBy_ : std::max(capacity_, 1);
    Reserve(capacity_ + std::max(least, capacity_ / 2));
}

void AList::InsertAt(int index, void* value) {
    index = std::clamp(index, 0, count_);
    Append(value);
    // Appending may move the block, so these pointers are taken after it. X put at 1 into A B C
    // gives A B C X, then A X B C.
    std::rotate(items_ + index, items_ + count_ - 1, items_ + count_);
}

int AList::Find(const void* value) const {
    for (int i = 0; i < count_; ++i) {
        if (items_[i] == value) return i;
    }
    return -1;
}

void* AList::RemoveAt(int index) {
    if (index < 0 || index >= count_) return nullptr;
    void* removed = items_[index];
    std::copy(items_ + index + 1, items_ + count_, items_ + index);
    --count_;
    return removed;
}

bool AList::Remove(const void* value) {
    const int index = Find(value);
    if (index < 0) return false;
    RemoveAt(index);
    return true;
}

void AList::Delete(const void* value) {
    // An absent value gives -1, which DeleteAt ignores.
    DeleteAt(Find(value));
}

void AList::DeleteAt(int index) {
    if (index < 0 || index >= count_) return;
    DeleteElement(RemoveAt(index));
}

// Each leaves its place first, since an object's destructor may look at the array.
void AList::DeleteAll() {
    for (int i = 0; i < count_; ++i) {
        void* value = items_[i];
        items_[i] = nullptr;
        if (value) DeleteElement(value);
    }
    count_ = 0;
}

// The type behind the pointer is unknown here; TAList overrides this to delete its T.
void AList::DeleteElement(void*) {}
