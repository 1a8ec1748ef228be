/*
 * Does the arithmetic of keys as positions on the line of fifths. TransposeKey turns an interval
 * into fifths, takes them off the key and brings the result back within seven accidentals.
 * KeyAccidentalWord packs a key into a word of accidentals by step, and GetKeyTonic looks its
 * tonic up in a table.
 */
#include "score/signatures/keys.h"

#include "core/maths.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int kSteps = 7;
constexpr int kSemitones = 12;
constexpr int kNatural = 8;

// The interval as a number of fifths: 1 is a fifth up, 2 a major second, -1 a fourth.
int FifthsOfInterval(int chromatic, int diatonic) {
    constexpr int lowest = -14;
    constexpr int none = 12;
    if (chromatic == 0 && diatonic == 0) return 0; // most staves, and each bar asks
    const int semitones = Modulo(chromatic / 2, kSemitones);
    const int steps = Modulo(diatonic, kSteps);
    // A fifth is 4 steps and 7 semitones, and octaves drop out. A major second, 4 quarter tones
    // and 1 step, gives 2: 8 % 7 = 1 and 14 % 12 = 2.
    for (int fifths = lowest; fifths < none; ++fifths)
        if (Modulo(4 * fifths, kSteps) == steps && Modulo(7 * fifths, kSemitones) == semitones)
            return fifths;
    // For a pair that no count in the range fits. Twelve fifths lead to the same pitch, so 2
    // sharps become -10 in TransposeKey and then 2 again.
    return none;
}

struct Tonic {
    uint8_t step;
    uint8_t pitch;
};
constexpr int kFirstTonic = -14;
constexpr Tonic kTonics[] = {
    {0, 20}, {4, 10}, {1, 0},  {5, 14}, {2, 4},  {6, 18}, {3, 8},  {7, 22}, {4, 12},
    {1, 2},  {5, 16}, {2, 6},  {6, 20}, {3, 10}, {0, 0},  {4, 14}, {1, 4},  {5, 18},
    {2, 8},  {6, 22}, {3, 12}, {0, 2},  {4, 16}, {1, 6},  {5, 20}, {2, 10},
};
// Follows from the table's length: 26 entries from -14 on end at 11.
constexpr int kLastTonic = kFirstTonic + static_cast<int>(std::size(kTonics)) - 1;

} // namespace

TransposedKey TransposeKey(int sharps, int chromatic, int diatonic, bool avoidSevens) {
    const int plain = sharps - FifthsOfInterval(chromatic, diatonic);
    int key = plain;
    // Twelve fifths respell a key at the same pitch: 9 sharps become 3 flats.
    while (key < -kMostSharps)
        key += kSemitones;
    while (key > kMostSharps)
        key -= kSemitones;
    if (avoidSevens && key == kMostSharps) key = -5;
    if (avoidSevens && key == -kMostSharps) key = 5;
    return {key, sharps != 0 && key != 0 && (key > 0) != (plain > 0)};
}

uint32_t KeyAccidentalWord(int sharps, int startStep) {
    constexpr uint8_t sharpOrder[] = {3, 0, 4, 1, 5, 2, 6}; // F C G D A E B
    // kOpenKey would count as seven flats here; GetSharpsOrZero gives 0 for it.
    sharps = std::clamp(sharps, -kMostSharps, kMostSharps);
    uint32_t word = 0;
    for (int step = 0; step < kSteps; ++step)
        word |= kNatural << 4 * step;
    // Two quarter tones make a sharp 10 and a flat 6, so no field overflows. One sharp gives
    // 0x888A888.
    for (int i = 0; i < sharps; ++i)
        word += 2u << 4 * sharpOrder[i];
    for (int i = 0; i < -sharps; ++i)
        word -= 2u << 4 * sharpOrder[kSteps - 1 - i];

    // Fields pushed out above the seventh come back in at the bottom.
    const int turn = 4 * Modulo(startStep, kSteps);
    return (word << turn & 0x0FFFFFFF) | word >> (4 * kSteps - turn);
}

KeyTonic GetKeyTonic(int sharps) {
    const Tonic& tonic = kTonics[std::clamp(sharps, kFirstTonic, kLastTonic) - kFirstTonic];
    return {tonic.step, tonic.pitch};
}
