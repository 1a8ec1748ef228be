#pragma once

#include <span>

class EngravingStyles;
struct EngravedChord;

// Where several voices have notes at one position, they stand beside each other, with one stack of
// accidentals and one line of dots.
void PlaceColumns(std::span<EngravedChord> chords, const EngravingStyles& styles);
