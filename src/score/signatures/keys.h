#pragma once

#include <cstdint>

// Keys are counted in sharps: -3 is a key of three flats.
constexpr int kMostSharps = 7;
// No key at all: shown like C major, but never transposed.
constexpr int kOpenKey = -8;

// A key that is read transposed: the interval is sounding minus written, in quarter tones and
// steps. wraps: the key had to be respelled (eight sharps as four flats), so written notes stand a
// step further.
struct TransposedKey {
    int sharps;
    bool wraps;
};
TransposedKey TransposeKey(int sharps, int chromatic, int diatonic, bool avoidSevens);

// The accidental of every step, as seven fields of 4 bits: 8 + its quarter tones, C lowest. A start
// step turns the word, so that field j holds the accidental of step j - start.
uint32_t KeyAccidentalWord(int sharps, int startStep = 0);

// The tonic of the major key: its step from C, and its pitch above C in quarter tones. Keys outside
// -14 to 11 are taken for the nearest.
struct KeyTonic {
    int step;
    int pitch;
};
KeyTonic GetKeyTonic(int sharps);
