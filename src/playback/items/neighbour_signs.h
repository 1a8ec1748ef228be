#pragma once

#include <vector>

class Item;
class MIDIRenderer;
class Stave;

// What stands so far from its own stave of an instrument that it counts for the next one too:
// dynamics and hairpins between the staves of a piano, and arpeggios over both. In order.
std::vector<const Item*> FindNeighbourSigns(const Stave& stave, int bar,
                                            const MIDIRenderer& renderer);
