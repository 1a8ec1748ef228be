#pragma once

#include "score/item_create_spec.h"

#include <vector>

// The values that a keypad command stands for, as numbered properties of notes. Most have one, and
// those of other kinds none.
std::vector<ItemCreateSpec> GetKeypadValues(int command);

// Whether a command chooses what is entered next: with nothing selected, it begins note input.
bool StartsNoteInput(int command);
