#pragma once

#include "score/clipboard/paste_selection.h"

// Tremolos between two chords that a barline will cut where copied music goes on both sides of it.
// The music moves by a time. Empty, when there is none.
std::vector<PasteSelection>
CutTremolosAtBarlines(const Music& music, const std::vector<PasteSelection>& entries, int32_t way);
