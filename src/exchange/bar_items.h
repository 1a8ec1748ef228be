#pragma once

#include <memory>
#include <vector>

class Bar;
class Item;
class Music;
class NoteRest;

// Makes bars and puts into them what importers read, without undo.

// The only bars of a new score, each as long as its music.
void MakeBars(Music& music, const std::vector<int>& lengths);

void RemoveItemsOfType(Bar& bar, int type);
// A clef, key or transposition takes the place of its like; the first ones, that of what the
// instrument begins with.
void PutSign(Bar& bar, std::shared_ptr<Item> sign);
// Voices are scarce: chords of several ones can meet at one place, and become one. Answers the
// chord that is there then; `chord` itself unless it was merged.
NoteRest& PutChord(Bar& bar, std::shared_ptr<NoteRest> chord);
