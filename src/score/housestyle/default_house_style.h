#pragma once

class HouseStyle;

// The program's own symbols, which every score has; those of users follow.
constexpr int kBuiltInSymbolCount = 482;

// Fills an empty house style with the one that new scores start with: every entry that the program
// names, and the symbols in their places.
void FillDefaultHouseStyle(HouseStyle& style);

// Gives a house style from a file the entries that every score must have.
void AddMissingDefaults(HouseStyle& style);

// Its parts, in the order in which they build on each other.
void AddDefaultTextStyles(HouseStyle& style);
void AddDefaultSymbols(HouseStyle& style);
void AddDefaultNoteStyles(HouseStyle& style);
void AddDefaultLineStyles(HouseStyle& style);
