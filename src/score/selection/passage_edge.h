#pragma once

class MusicSelectionList;
class Selection;

// What stands in a selected passage and doesn't belong to it.

// Clefs and keys at its end, before the barline, are those of the next bar.
bool IsForBarBehind(const Selection& entry, const MusicSelectionList& selection);
// Slurs, hairpins, octave lines and the like that begin there and go on over what follows.
bool ReachesBehind(const Selection& entry, const MusicSelectionList& selection);
