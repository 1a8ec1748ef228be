#pragma once

#include "exchange/tab/tab_text_grid.h"

#include <vector>

class Item;
class StaveType;
class TabChords;

// The strings of one tablature stave: the rows from the first on, the highest string first.
struct TabStrings {
    int firstRow = 0;
    int count = 6;
    const StaveType* type = nullptr;
    const TabChords* chords = nullptr;

    int GetLastRow() const { return firstRow + count - 1; }
    // Of the two in the middle, the lower one.
    int GetMiddleRow() const { return firstRow + count / 2; }
};

// What an item of a tablature stave, or of the system, writes at its column.
enum class TabText { None, Frets, FreeText, PositionOnly };
TabText GetTabText(const Item& item);
void WriteToTab(const Item& item, const TabStrings& strings, TabTextGrid& grid);
bool HasSystemTabText(const Item& item);
void WriteToSystemTab(const Item& item, const std::vector<TabStrings>& staves, TabTextGrid& grid);
