#pragma once

class Bar;
class ChangedBars;
class Item;

// Parts show empty bars as one multirest, but not those in which something is seen or a line ends:
// when an item comes, goes, hides or gets another length there, they are laid out again.
void NoteMultirestChange(const Bar& bar, const Item& item, ChangedBars& changes);
