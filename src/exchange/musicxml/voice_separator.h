#pragma once

#include <span>

class MeasureItemNode;

struct PlacedItem {
    MeasureItemNode* item;
    int measure;
};

// Files can have one number for several voices of a part. What sounds at once on two staves, or in
// two layers of one, gets a number for each here; so does what leaps over a staff.
void SeparateVoices(std::span<const PlacedItem> items);
