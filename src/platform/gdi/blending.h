/*
 * Lays one fixed colour over pixels by 8-bit coverage, singly or four at a time. Where SSE2 is
 * there, BlendFour works on 16-bit lanes, and otherwise it calls BlendOne four times. Both ways
 * round alike, so the pixels come out the same.
 */
#pragma once

#include <cstdint>
#include <cstring>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace platform {

// Puts a colour over pixels as far as it covers them: 255 replaces what is there, 0 leaves it.
class ColourBlender {
public:
    // Alpha is forced to 255, so blending over an opaque pixel leaves it opaque at any coverage.
    explicit ColourBlender(uint32_t colour) : colour_(colour | 0xFF000000) {}

    void BlendOne(uint32_t& pixel, uint32_t coverage) const {
        const auto mixed = [=, this](int shift) {
            const uint32_t there = pixel >> shift & 0xFF, drawn = colour_ >> shift & 0xFF;
            return Divide255(there * (255 - coverage) + drawn * coverage) << shift;
        };
        pixel = mixed(24) | mixed(16) | mixed(8) | mixed(0);
    }

    // Small glyphs are drawn by the thousand, and this is where their time goes.
    void BlendFour(uint32_t* pixels, const uint8_t* coverage) const {
        uint32_t all;
        // Copying the four bytes into one word needs no alignment and lets a wholly uncovered
        // group be skipped with one test.
        std::memcpy(&all, coverage, sizeof all);
        if (all == 0) return;
#ifdef __SSE2__
        const __m128i zero = _mm_setzero_si128();
        __m128i share = _mm_cvtsi32_si128(static_cast<int>(all));
        share = _mm_unpacklo_epi8(share, share);
        share = _mm_unpacklo_epi16(share, share); // once for each part of a pixel
        const __m128i there = _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels));
        const __m128i colour = _mm_unpacklo_epi8(_mm_set1_epi32(static_cast<int>(colour_)), zero);
        // The greatest sum is 255 * 255 + 128 + 254 = 65407, which still fits an unsigned 16-bit
        // lane; the shifts must therefore be logical ones.
        const auto mix = [&](__m128i under, __m128i over) {
            const __m128i rest = _mm_sub_epi16(_mm_set1_epi16(255), over);
            __m128i sum =
                _mm_add_epi16(_mm_mullo_epi16(under, rest), _mm_mullo_epi16(colour, over));
            sum = _mm_add_epi16(sum, _mm_set1_epi16(128));
            return _mm_srli_epi16(_mm_add_epi16(sum, _mm_srli_epi16(sum, 8)), 8);
        };
        const __m128i low = mix(_mm_unpacklo_epi8(there, zero), _mm_unpacklo_epi8(share, zero));
        const __m128i high = mix(_mm_unpackhi_epi8(there, zero), _mm_unpackhi_epi8(share, zero));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels), _mm_packus_epi16(low, high));
#else
        for (int i = 0; i < 4; ++i)
            BlendOne(pixels[i], coverage[i]);
#endif
    }

private:
    // Divides by 255 to the nearest whole number without a division. Colour 200 over 0 at coverage
    // 128 gives 25600, then 25728 + 100 = 25828, and shifted down 100.
    static uint32_t Divide255(uint32_t sum) {
        return (sum + 128 + ((sum + 128) >> 8)) >> 8;
    }

    uint32_t colour_;
};

} // namespace platform
