#pragma once

#include "score/parts/part_selection.h"

// A part, given by its number or by whatever selects one.
struct PartNumber {
    PartNumber(int32_t number) : number(number) {}
    PartNumber(const PartSelection& selection) : number(selection.part) {}
    int32_t number;
};

// Where options that are read are stored too: those of another score, for one of its parts.
template <typename Options>
struct ImportTarget {
    Options* options = nullptr;
    PartSelection part;
};
