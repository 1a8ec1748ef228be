#pragma once

#include "platform/types.h"

namespace platform {

// How drawing in one colour changes what is there: for each bit, (there & keep) ^ flip.
struct ColourOperation {
    uint32_t keep;
    uint32_t flip;
};

// `mode` is an R2_ value. Less one, its bits are the results for (pen, there) = 00, 01, 10 and 11.
constexpr ColourOperation MakeColourOperation(int mode, uint32_t colour) {
    const unsigned table = static_cast<unsigned>(mode - 1);
    const auto result = [=](unsigned there) {
        const uint32_t penClear = (table >> there & 1) ? ~0u : 0u;
        const uint32_t penSet = (table >> (2 + there) & 1) ? ~0u : 0u;
        return (penClear & ~colour) | (penSet & colour);
    };
    return {result(0) ^ result(1), result(0)};
}

// A picture operation names its results in bits 16 to 23, for (brush, source, there) from 000 on.
constexpr uint32_t CombinePicture(DWORD operation, uint32_t brush, uint32_t source,
                                  uint32_t there) {
    uint32_t result = 0;
    for (unsigned i = 0; i < 8; ++i)
        if (operation >> (16 + i) & 1)
            result |=
                (i & 4 ? brush : ~brush) & (i & 2 ? source : ~source) & (i & 1 ? there : ~there);
    return result;
}

} // namespace platform
