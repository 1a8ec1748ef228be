#pragma once

#include <cstdint>

class PendingItemList;

// Which stave plays a stream, and how. Transpositions are diatonic steps and quarter tones.
struct StreamAssignment {
    PendingItemList* stream;
    int stave; // of the score
    int voice; // 0 to 3
    // It takes the place of what the voice holds; others only fill gaps there.
    bool isPrimary;
    int diatTransposition;
    int chromTransposition;
    bool isOfOnePlayer; // the only line of its stave: of a singer, and not of a piano
};
