#pragma once

#include "score/bit_mask192.h"

class Item;

// The parts of an item that are selected when all of it is meant: every note of a chord, the words
// of a syllable, a line with both its ends.
BitMask192 GetWholeItem(const Item& item);
