#pragma once

class Bar;
class ChangedBars;
class Item;

// An item came to a bar, or a line there reaches further: what stands above or below its stave can
// need more room, on each system that it is drawn on.
void NoteSignChange(const Bar& bar, Item& item, ChangedBars& changes);
