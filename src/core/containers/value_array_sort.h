#pragma once

// Sorts `count` values in place; `goesAfter(a, b)` tells whether a belongs after b.
//
// A Shell sort with the gaps 1, 4, 13, 40 ..., from the largest below a ninth of the count, or 1
// alone for fewer than 14 values. Values that compare equal keep the order that exactly these steps
// leave, and what is drawn and saved depends on it: put no other sort in its place.
template <typename T, typename GoesAfter>
void ValueArraySort(T* values, int count, GoesAfter goesAfter) {
    constexpr int kFewestForGaps = 14;
    int gap = 1;
    if (count >= kFewestForGaps) {
        while ((3 * gap + 1) * 9L < count)
            gap = 3 * gap + 1;
    }
    for (; gap > 0; gap /= 3) {
        for (int i = gap; i < count; ++i) {
            T moved = static_cast<T&&>(values[i]);
            int hole = i;
            for (; hole >= gap && goesAfter(values[hole - gap], moved); hole -= gap)
                values[hole] = static_cast<T&&>(values[hole - gap]);
            values[hole] = static_cast<T&&>(moved);
        }
    }
}
