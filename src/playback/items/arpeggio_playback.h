#pragma once

class Item;
class MIDIRenderer;
class PlaySet;
class StavePlayState;

// An arpeggio can go on over the chords of the next stave, and all are rolled as one.
void MakeArpeggioEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);

// `side` is 1 for the stave above, -1 for the one below.
bool IsArpeggioOver(const Item& item, int side);
