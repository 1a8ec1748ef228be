/*
 * Stores values in raw memory, of which only the first count_ places hold living objects. Append
 * builds a value in the next free place and, when there is none, goes through Grow to Reserve,
 * which moves everything to a larger block. References, pointers and iterators into the list are
 * therefore good only until it next grows.
 */
#pragma once

#include <cstddef>
#include <new>

#include "core/containers/value_array_sort.h"

// Growing array of values. `growBy` is the least number of places that a full list gains; 0 doubles
// it.
template <typename T>
class TVAList {
public:
    explicit TVAList(int capacity = 0, int growBy = 4) : growBy_(growBy) { Reserve(capacity); }
    // The room for all values is reserved first, so none of the Appends has to grow the list.
    TVAList(const TVAList& other) : growBy_(other.growBy_) {
        Reserve(other.count_);
        for (const T& value : other)
            Append(value);
    }
    // The other list gets this one's initial members: it ends up empty, with a step of 4.
    TVAList(TVAList&& other) noexcept { Swap(other); }
    ~TVAList() { Clear(); }
    TVAList& operator=(TVAList other) noexcept {
        Swap(other);
        return *this;
    }

    int Count() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }
    T& operator[](int index) { return values_[index]; }
    const T& operator[](int index) const { return values_[index]; }
    T& Last() { return values_[count_ - 1]; }
    const T& Last() const { return values_[count_ - 1]; }
    T* begin() { return values_; }
    T* end() { return values_ + count_; }
    const T* begin() const { return values_; }
    const T* end() const { return values_ + count_; }

    // Taken by value, so that an element of this same list can be appended: the copy exists before
    // Grow moves the storage.
    void Append(T value) {
        if (count_ == capacity_) Grow();
        new (values_ + count_) T(static_cast<T&&>(value));
        ++count_;
    }
    void Add(T value) { Append(static_cast<T&&>(value)); }
    // An index past the end appends.
    void InsertAt(int index, T value) {
        // The value starts at the end and is swapped down to its place: index 1 in a list of three
        // takes two swaps. An index below 0 ends at the front.
        Append(static_cast<T&&>(value));
        for (int i = count_ - 1; i > index && i > 0; --i)
            SwapValues(values_[i], values_[i - 1]);
    }
    // The values behind move down by one and keep their order; the place left over at the end is
    // destroyed.
    void RemoveAt(int index) {
        if (index < 0 || index >= count_) return;
        for (int i = index; i + 1 < count_; ++i)
            values_[i] = static_cast<T&&>(values_[i + 1]);
        values_[--count_].~T();
    }
    // On an empty list the index is -1, which RemoveAt ignores.
    void RemoveLast() { RemoveAt(count_ - 1); }
    // -1 when absent.
    int Find(const T& value) const {
        for (int i = 0; i < count_; ++i) {
            if (values_[i] == value) return i;
        }
        return -1;
    }
    bool Contains(const T& value) const { return Find(value) >= 0; }

    // Frees the storage too.
    void Clear() {
        for (T& value : *this)
            value.~T();
        ::operator delete(values_);
        values_ = nullptr;
        count_ = capacity_ = 0;
    }
    void Reserve(int capacity) {
        // The storage never shrinks here; only Clear gives it back.
        if (capacity <= capacity_) return;
        T* moved = static_cast<T*>(::operator new(static_cast<size_t>(capacity) * sizeof(T)));
        for (int i = 0; i < count_; ++i) {
            new (moved + i) T(static_cast<T&&>(values_[i]));
            values_[i].~T();
        }
        ::operator delete(values_);
        values_ = moved;
        capacity_ = capacity;
    }
    // At least by half, so that a long list is built in linear time whatever its step.
    void Grow() {
        // With a step of 4 the capacity goes 0, 4, 8, 12, 18, 27: from 12 on, half is more than
        // the step. With 0 it goes 0, 1, 2, 4, 8.
        const int half = growBy_ > 0 ? capacity_ / 2 : capacity_;
        Reserve(capacity_ + (half > growBy_ ? half : growBy_ > 0 ? growBy_ : 1));
    }

    // Ascending; `goesAfter(a, b)` tells whether a belongs after b.
    template <typename GoesAfter>
    void Sort(GoesAfter goesAfter) {
        // Up to 36 values are sorted with gap 1 alone, which keeps equal ones in order. From 37 on
        // gap 4 comes first and may change that order.
        ValueArraySort(values_, count_, goesAfter);
    }
    void Sort() {
        Sort([](const T& a, const T& b) { return b < a; });
    }

    void Swap(TVAList& other) noexcept {
        SwapValues(values_, other.values_);
        SwapValues(count_, other.count_);
        SwapValues(capacity_, other.capacity_);
        SwapValues(growBy_, other.growBy_);
    }

    friend bool operator==(const TVAList& a, const TVAList& b) {
        if (a.count_ != b.count_) return false;
        for (int i = 0; i < a.count_; ++i) {
            if (!(a.values_[i] == b.values_[i])) return false;
        }
        return true;
    }

private:
    template <typename Value>
    static void SwapValues(Value& a, Value& b) {
        Value kept(static_cast<Value&&>(a));
        a = static_cast<Value&&>(b);
        b = static_cast<Value&&>(kept);
    }

    T* values_ = nullptr;
    int count_ = 0;
    int capacity_ = 0;
    int growBy_ = 4;
};
