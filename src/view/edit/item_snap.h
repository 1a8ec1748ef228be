#pragma once

#include "layout/place_finder.h"

#include <optional>

class Item;
class Line;

// How an item finds its place in the music when it is dragged; others keep theirs.
std::optional<Snap> SnapOfDragged(const Item& item);
Snap SnapOfLine(const Line& line);
// Of a copy that is put where the user clicks.
Snap SnapOfDropped(const Item& item);
