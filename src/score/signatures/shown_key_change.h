#pragma once

#include <optional>

class Item;
class StaveContext;

// Both keys as the stave shows them.
struct ShownKeyChange {
    int oldSharps = 0;
    int newSharps = 0;
};

// What a key signature or a transposition changes where it stands. The context is that before it.
// Where both begin together they are one change, which the first of them shows: none for the other,
// and for both when the player reads the same key as before.
std::optional<ShownKeyChange> FindShownKeyChange(const Item& sign, const StaveContext& context);
// Of the accidentals that it shows; 0: none.
int GetWidthOfKeyChange(const Item& sign, const StaveContext& context);
