#pragma once

#include "score/bit_mask192.h"

class Bar;
class Item;
class Music;
class Stave;
struct PartSelection;

// A selected item of a stave, as a place from which the keyboard goes on.
struct SelectedItem {
    Stave* stave = nullptr;
    Bar* bar = nullptr;
    Item* item = nullptr; // null: nothing is selected on any stave
    BitMask192 mask;

    explicit operator bool() const { return item != nullptr; }
};

// Passages are searched from the edge that is asked for: they can be the whole score.
enum class SelectionEdge { Earliest, Latest, FirstStave, LastStave };
SelectedItem FindSelectionEdge(const Music& music, const PartSelection& part, SelectionEdge edge);
