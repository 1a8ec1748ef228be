#pragma once

#include "score/bit_mask192.h"

class Item;
class NoteRest;
class Selection;

// The parts of an item that are selected when all of it is meant: every note of a chord, the words
// of a syllable, a line with both its ends.
BitMask192 GetWholeItem(const Item& item);

// Where the selected note begins: one that was typed over a barline, with the first of its tied
// pieces. Null when it is no note or rest.
NoteRest* GetStartOfNote(const Selection& entry);
