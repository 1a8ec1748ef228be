#pragma once

#include <vector>

class Bar;
class Item;

// The bar that sounds again in one with a sign for that: one that is written out. Null when the bar
// has no such sign.
const Bar* FindRepeatedBar(const Bar& bar);

// What sounds again in the bar: notes, and lines that end with them. Voices with notes or rests of
// their own keep to those. In order.
std::vector<const Item*> FindRepeatedItems(const Bar& bar, const Bar& repeated);
