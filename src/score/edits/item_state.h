#pragma once

class Item;
class StaveState;
struct PartSelection;

// What is in force where an item of the score stands: for notes that visit the next stave, there.
// The system stave has no clefs or keys of its own.
StaveState GetStateAt(const Item& item, const PartSelection& part);
