#pragma once

#include <optional>

class Item;
class MIDIRenderer;

// The dynamic that comes next behind an item, in its stave and voices, as the music is written.
struct NextDynamic {
    int distance; // ticks
    float volume; // 0 to 100
};
std::optional<NextDynamic> FindNextDynamic(const Item& from, int furthest,
                                           const MIDIRenderer& renderer);

// How far it is to the next hairpin, "cresc." or "dim."; `furthest` when there is none before.
int FindNextSlope(const Item& from, int furthest);
