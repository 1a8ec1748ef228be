#pragma once

class Item;
class Music;
class TextStyle;

// Whether texts of the style tell how fast the music goes: "Allegro", or a metronome mark.
bool SaysTempo(const TextStyle* style);
// Whether an item does so in words. They head a section; a metronome mark alone does not.
bool IsTempoInWords(const Item& item);

// Whether a song begins with the bar, or a section that says how it goes: it is as fast as on its
// own, whatever was before.
bool BeginsWithOwnTempo(const Music& music, int bar);
