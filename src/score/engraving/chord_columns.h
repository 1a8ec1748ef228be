#pragma once

#include <span>

class EngravingStyles;
struct EngravedChord;

// Where several chords of a stave have one position, they stand beside each other, with one stack
// of accidentals and one line of dots. The chords are all that stand there, by place.
void PlaceColumns(std::span<EngravedChord* const> standing, const EngravingStyles& styles);
