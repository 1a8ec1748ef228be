#pragma once

#include <vector>

class Bar;
class EditContext;
class Item;

// The bar that sounds again in one with a sign for that: one that is written out. Null when the bar
// has no such sign.
const Bar* FindRepeatedBar(const Bar& bar);

// The items of a bar, and what sounds again in it: notes, and lines that end with them. Voices with
// notes or rests of their own keep to those. In order; at one place, the bar's own come first.
std::vector<const Item*> FindSoundingItems(const Bar& bar);

// In place of the sign, if there is one.
void WriteOutRepeat(Bar& bar, const EditContext& edit);
