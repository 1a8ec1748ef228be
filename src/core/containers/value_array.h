/*
 * Keeps values in one heap block and puts copying and assignment down to two pieces: the
 * constructor that makes a zeroed block, and Swap. Resize too builds a second array and swaps it
 * in, so the old block goes with the temporary. Pointers and iterators taken before such a swap no
 * longer belong to this array.
 */
#pragma once

#include <cstddef>
#include <cstdint>

// Array of a fixed number of values, zero or default at first. Copying copies every value.
template <typename T>
class TVArray {
public:
    TVArray() = default;
    explicit TVArray(int count)
        : values_(count > 0 ? new T[static_cast<size_t>(count)]() : nullptr),
          count_(count > 0 ? count : 0) {}
    // The delegated constructor has finished before the loop starts, so the destructor frees the
    // block even if copying a value throws.
    TVArray(const T* values, int count) : TVArray(count) {
        for (int i = 0; i < count_; ++i)
            values_[i] = values[i];
    }
    TVArray(const TVArray& other) : TVArray(other.values_, other.count_) {}
    TVArray(TVArray&& other) noexcept { Swap(other); }
    ~TVArray() { delete[] values_; }
    // The parameter is already a copy or a moved array, so assigning an array to itself works.
    TVArray& operator=(TVArray other) noexcept {
        Swap(other);
        return *this;
    }

    int Count() const { return count_; }
    T& operator[](int index) { return values_[index]; }
    const T& operator[](int index) const { return values_[index]; }
    T* begin() { return values_; }
    T* end() { return values_ + count_; }
    const T* begin() const { return values_; }
    const T* end() const { return values_ + count_; }

    // Keeps the first values.
    void Resize(int count) {
        // From 3 to 5 keeps three values and leaves two at their default; from 5 to 2 drops three.
        // A negative count empties the array.
        TVArray resized(count);
        const int kept = count_ < resized.count_ ? count_ : resized.count_;
        for (int i = 0; i < kept; ++i)
            resized.values_[i] = static_cast<T&&>(values_[i]);
        Swap(resized);
    }
    void Reverse() {
        for (int i = 0, j = count_ - 1; i < j; ++i, --j) {
            T kept = static_cast<T&&>(values_[i]);
            values_[i] = static_cast<T&&>(values_[j]);
            values_[j] = static_cast<T&&>(kept);
        }
    }
    void Fill(const T& value) {
        for (T& each : *this)
            each = value;
    }
    void Swap(TVArray& other) noexcept {
        T* values = values_;
        const int count = count_;
        values_ = other.values_;
        count_ = other.count_;
        other.values_ = values;
        other.count_ = count;
    }
    friend bool operator==(const TVArray& a, const TVArray& b) {
        if (a.count_ != b.count_) return false;
        for (int i = 0; i < a.count_; ++i) {
            if (!(a.values_[i] == b.values_[i])) return false;
        }
        return true;
    }

private:
    T* values_ = nullptr;
    int count_ = 0;
};

using PitchArray = TVArray<uint8_t>;
using PlainArray = TVArray<uint32_t>;
