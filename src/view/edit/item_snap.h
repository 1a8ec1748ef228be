#pragma once

#include "layout/place_finder.h"

#include <optional>

class Item;
class Line;
class Music;
class Page;
class TextStyle;
struct PartSelection;

// How an item finds its place in the music when it is dragged; others keep theirs.
std::optional<Snap> SnapOfDragged(const Item& item);
Snap SnapOfLine(const Line& line);
// Of a copy that is put where the user clicks.
Snap SnapOfDropped(const Item& item);

// Objects of the whole system are as far below its first stave as the place below its own.
void CountFromFirstStave(const Page& page, FoundPlace& place);
// The height of a text of the whole system that is put there, counted from that of its style. None
// inside a stave: a tempo would stand among the notes of others.
std::optional<int16_t> HeightOfSystemText(const TextStyle& style, const Music& music,
                                          const FoundPlace& place, const PartSelection& part);
