#pragma once

class Item;
class Text;

// Whether playback reads the words of a text. Its style decides.
bool IsPlayed(const Text& text);
// A text of a stave that playback reads. Null for all other items.
const Text* AsPlayedText(const Item& item);
