#pragma once

class DefaultInstrument;
class EditContext;
class Item;
class Music;
class Stave;
struct BarPlace;

// What the player of a stave has at a place. Null when the catalogue doesn't know it.
const DefaultInstrument* FindInstrumentAt(const Stave& stave, const BarPlace& place);

// The player takes another instrument at the place, or the own one again. Its lines, clef and
// transposition hold from there on, and a text names it. An instrument for as many staves as the
// player has gets all of them.
//
// At the start of the piece the player has no other: names, range and part are that instrument's.
// The caller finds it a sound then.
void ChangeInstrument(Music& music, Stave& stave, const BarPlace& place,
                      const DefaultInstrument& entry, const EditContext& edit);
bool IsStartOfPiece(const BarPlace& place);

// The text that names another instrument goes with what begins there, and the other way round.
// False when the item is neither.
bool RemoveInstrumentChange(Music& music, Stave& stave, const Item& item, const EditContext& edit);
