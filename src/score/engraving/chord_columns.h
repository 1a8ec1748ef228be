#pragma once

#include <span>
#include <vector>

class EngravingStyles;
class NoteRest;
struct EngravedChord;

// Where several chords of a stave have one position, they stand beside each other, with one stack
// of accidentals and one line of dots. The chords are all that stand there, by place.
void PlaceColumns(std::span<EngravedChord* const> standing, const EngravingStyles& styles);
// The chords of one beat alone, for the room that they ask for.
std::vector<EngravedChord> PlaceBeat(std::span<const NoteRest* const> chords,
                                     const EngravingStyles& styles);
