#pragma once

class Item;
class Music;
class PasteSelection;
class Stave;
struct BarPlace;

// What of a copied passage is left out where it is pasted.

// Titles, names and footers come once in a piece. Bar: the first one of the piece.
bool IsTitleOfPiece(const Item& item, const Music& music, int firstBar);
// An oboist who gets some bars of a flautist takes no piccolo, and no line of a drummer.
bool IsForOtherPlayer(const PasteSelection& entry, const Stave& stave);
// Fingers, strings in circles and octave lines: tablature says the same by itself.
bool IsToldByTab(const PasteSelection& entry, const Stave& stave, const BarPlace& place);
