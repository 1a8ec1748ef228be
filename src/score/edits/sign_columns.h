#pragma once

#include "score/parts/part_selection.h"

#include <cstdint>
#include <vector>

class Bar;
class Item;
class Music;
class StaveState;

// The signs that stand beside each other at one position of a bar, before the notes there: clefs,
// barlines, keys and times. Those that all staves share stand in one column.
class SignColumns {
public:
    SignColumns(const Music& music, const PartSelection& part, int barIndex, int16_t position);

    struct Place {
        Item* item;
        int dx;
    };
    // Where the signs stand unless somebody moved them; optionally as if one of them was not there.
    std::vector<Place> GetDefaultPlaces(const Item* without = nullptr) const;
    // Places that keep signs clear of what stands behind them, for those that are not.
    std::vector<Place> GetCollisions() const;
    // Whether a key stands behind the barline: its width decides about the places there.
    bool EndsWithKey() const;

private:
    struct Sign {
        Item* item; // null for the ordinary barline
        int stave;
        int rank; // the higher ones stand further right
        int left;
        int right;
    };

    void AddStave(const Bar& bar, StaveState& state);

    PartSelection part_;
    int16_t position_;
    std::vector<Sign> signs_;
    std::vector<int> noteEdges_; // by stave; kFree where no note stands
};
