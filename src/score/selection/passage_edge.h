#pragma once

#include <cstdint>

class Music;
class MusicSelectionList;
class Selection;
class SelectionRange;
struct BarPlace;

// Where a passage ends, and what stands in a selected one and doesn't belong to it.

// In the score.
int32_t GetEndOfPassage(const Music& music, const SelectionRange& range);
// Where the music behind it begins.
BarPlace GetPlaceBehind(const Music& music, const SelectionRange& range);

// Clefs and keys at its end, before the barline, are those of the next bar.
bool IsForBarBehind(const Selection& entry, const MusicSelectionList& selection);
// Whether something is hidden along with the passage. Slurs, octave lines, tuplets and the like that
// go on over what follows stay, as its clefs and keys do: parts may still show the passage.
bool IsHiddenAlong(const Selection& entry, const MusicSelectionList& selection);
