#pragma once

#include "score/items/item_create_spec.h"

#include <functional>
#include <vector>

// The values that a keypad command stands for, as numbered properties of notes. Most have one, and
// those of other kinds none.
std::vector<ItemCreateSpec> GetKeypadValues(int command);

// Whether a command chooses what is entered next: with nothing selected, it begins note input.
bool StartsNoteInput(int command);

// Which of the commands are in force, told from the values of the numbered properties: an empty one
// where there is none.
struct KeypadCommandState {
    int command;
    bool isInForce;
};
std::vector<KeypadCommandState>
GetKeypadStates(const std::function<ItemCreateSpec(int property)>& getValue);
