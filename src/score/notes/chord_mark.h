#pragma once

#include <cstdint>

// The marks of a chord: bits of NoteRest::Artic. Scores can have signs of their own in the free
// places.
namespace ChordMark {
enum : uint16_t {
    Staccato = 1 << 1,
    Staccatissimo = 1 << 2,
    Wedge = 1 << 3,
    Tenuto = 1 << 4,
    Accent = 1 << 5,
    Marcato = 1 << 6,
    Harmonic = 1 << 7,
    Plus = 1 << 8,
    UpBow = 1 << 9,
    DownBow = 1 << 10,
    SquareFermata = 1 << 12, // a long one
    Fermata = 1 << 13,
    TriangularFermata = 1 << 14, // a short one
};
}
