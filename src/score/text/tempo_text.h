#pragma once

class Item;
class TextStyle;

// Whether texts of the style tell how fast the music goes: "Allegro", or a metronome mark.
bool SaysTempo(const TextStyle* style);
// Whether an item does so in words. They head a section; a metronome mark alone does not.
bool IsTempoInWords(const Item& item);
