#pragma once

class Bar;
class ChangedBars;
class Item;

// An item comes to a bar, goes or reaches elsewhere: all bars that look different then are drawn
// again.
void RedrawBarsOf(const Item& item, const Bar& bar, ChangedBars& changes);
