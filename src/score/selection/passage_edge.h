#pragma once

class MusicSelectionList;
class Selection;

// What stands in a selected passage and doesn't belong to it.

// Clefs and keys at its end, before the barline, are those of the next bar.
bool IsForBarBehind(const Selection& entry, const MusicSelectionList& selection);
// Whether something is hidden along with the passage. Slurs, octave lines and the like that go on
// over what follows stay, as its clefs and keys do: parts may still show the passage.
bool IsHiddenAlong(const Selection& entry, const MusicSelectionList& selection);
