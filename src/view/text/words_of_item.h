#pragma once

class Item;
class StyledString;
class TextStyle;

// The words of a text or syllable. Null: the item has none.
StyledString* WordsOf(Item* item);
// The part of the item that its words are.
int WordsPartOf(const Item& item);
TextStyle* StyleOf(Item* item);
