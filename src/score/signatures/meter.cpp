/*
 * Derives note lengths from a metre, and a metre from the length of a bar.
 */
#include "score/signatures/meter.h"

#include "score/bars/bar_position.h"

#include <bit>

int Meter::GetUnitLength() const {
    // Other values round down to a power of two: 6 counts as 4.
    const unsigned value = denominator > 0 ? static_cast<unsigned>(denominator) : 4;
    return kWholeNote >> (std::bit_width(value) - 1);
}

int Meter::GetBeatLength() const {
    // 6/8 has beats of 3 * 128 = 384, but 3/4 keeps 256.
    const bool isCompound = numerator == 3 || numerator == 6 || numerator == 9 || numerator == 12;
    const bool hasShortUnits = denominator > 4 || (denominator == 4 && numerator == 6);
    return isCompound && hasShortUnits ? 3 * GetUnitLength() : GetUnitLength();
}

int Meter::GetGroupLength(int index) const {
    const bool hasGroup = index < static_cast<int>(groups.size());
    return hasGroup ? groups[index] * GetUnitLength() : GetBeatLength();
}

bool MeterFromBarLength(int length, Meter& meter) {
    // The order gives the smallest denominator: 896 is no multiple of 256 but is of 128, hence
    // 7/8.
    for (int denominator : {4, 8, 16}) {
        if (length % (kWholeNote / denominator) != 0) continue;
        meter = {length * denominator / kWholeNote, denominator, {}};
        return true;
    }
    meter.denominator = 4;
    return false;
}
