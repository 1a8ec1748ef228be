#pragma once

#include "score/parts/part_map.h"

#include <cstdint>

class ScoreInStream;
class ScoreOutStream;

// How the tie that starts at a note looks. A note has one only while it is tied. Offsets are in
// 1/32 spaces.
class Tie {
public:
    static constexpr int32_t kDefaultShoulder = -1;
    // The middle is stored in steps of this many units.
    static constexpr int kMiddleStep = 4;

    PartMap<int16_t> lhDx;
    PartMap<int16_t> rhDx;
    PartMap<int8_t> dy;
    PartMap<int8_t> middleDy;
    PartMap<bool> flipped; // curves the other way from its default direction
    PartMap<int32_t> shoulder{kDefaultShoulder};
    bool isSlide = false; // a straight slide in place of the tie

    // The shoulder that an automatic one had when it was drawn last; 0 before. It is no part of
    // what the tie is: neither stored nor compared.
    struct DrawnShoulder : PartMap<int32_t> {
        bool operator==(const DrawnShoulder&) const { return true; }
    };
    mutable DrawnShoulder drawnShoulder;

    int GetMiddleDy(const PartSelection& part) const { return middleDy.Get(part) * kMiddleStep; }
    // Values out of range are limited.
    void SetDy(int value, const PartSelection& part);
    void SetMiddleDy(int value, const PartSelection& part);
    void ResetForPart(const PartSelection& part);

    bool HasPartValues(const PartSelection& part, const PartIdSet& removedParts) const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

    bool operator==(const Tie&) const = default;

private:
    void ReadOld(ScoreInStream& stream);
    void ReadOldFlags(ScoreInStream& stream);
};
