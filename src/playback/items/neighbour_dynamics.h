#pragma once

#include <vector>

class Item;
class MIDIRenderer;
class Stave;

// Dynamics and hairpins that stand so far from their own stave of an instrument that they count for
// the next one too: those between the staves of a piano. In order.
std::vector<const Item*> FindNeighbourDynamics(const Stave& stave, int bar,
                                               const MIDIRenderer& renderer);
