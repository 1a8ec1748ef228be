/*
 * Keeps the arguments of a call in order and checks each index, so that reading an argument that
 * wasn't passed throws instead of going past the end.
 */
#pragma once

#include "interpreter/sk_bounds_exception.h"
#include "interpreter/sk_rvalue.h"

#include <vector>

// The arguments of a method call.
class skRValueArray {
public:
    skRValueArray() = default;
    skRValueArray(std::initializer_list<skRValue> values) : values_(values) {}

    int Count() const { return static_cast<int>(values_.size()); }
    void Add(skRValue value) { values_.push_back(std::move(value)); }
    // Shifts every argument already there by one, so what was at index 0 is then at 1.
    void PushFront(skRValue value) { values_.insert(values_.begin(), std::move(value)); }
    void Reserve(size_t count) { values_.reserve(count); }

    const skRValue& Get(int index) const {
        if (index < 0 || index >= Count()) throw skBoundsException(u"Invalid index to []"_s);
        return values_[static_cast<size_t>(index)];
    }
    const skRValue& operator[](int index) const { return Get(index); }

private:
    std::vector<skRValue> values_;
};
