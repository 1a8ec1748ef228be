#pragma once

#include <array>
#include <bit>
#include <cstdint>

class ScoreInStream;
class ScoreOutStream;

// The parts of an object that are selected, one bit each. Bits beyond the last are never set:
// chords from files can have more notes than can be told apart here.
class BitMask192 {
public:
    static constexpr int kBits = 192;

    constexpr BitMask192() = default;
    explicit constexpr BitMask192(int bit) { Set(bit); }
    static constexpr BitMask192 All() {
        BitMask192 mask;
        mask.words_ = {~uint64_t(0), ~uint64_t(0), ~uint64_t(0)};
        return mask;
    }

    constexpr bool Test(int bit) const { return IsBit(bit) && words_[bit / 64] >> bit % 64 & 1; }
    constexpr void Set(int bit) {
        if (IsBit(bit)) words_[bit / 64] |= Bit(bit);
    }
    constexpr void Clear(int bit) {
        if (IsBit(bit)) words_[bit / 64] &= ~Bit(bit);
    }
    constexpr void Toggle(int bit) {
        if (IsBit(bit)) words_[bit / 64] ^= Bit(bit);
    }
    constexpr void ClearAll() { words_ = {}; }

    constexpr int Count() const {
        return std::popcount(words_[0]) + std::popcount(words_[1]) + std::popcount(words_[2]);
    }
    constexpr bool IsEmpty() const { return Count() == 0; }
    constexpr bool HasExactlyOne() const { return Count() == 1; }
    // The first set bit from a position on; -1 when there is none.
    constexpr int NextBit(int from) const {
        while (from < kBits && !Test(from))
            ++from;
        return from < kBits ? from : -1;
    }
    constexpr bool AnyIn(int from, int end) const {
        const int next = NextBit(from);
        return next >= 0 && next < end;
    }
    constexpr bool OnlyIn(int from, int end) const {
        return AnyIn(from, end) && !AnyIn(0, from) && NextBit(end) < 0;
    }

    constexpr bool operator==(const BitMask192&) const = default;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

private:
    static constexpr bool IsBit(int bit) { return bit >= 0 && bit < kBits; }
    static constexpr uint64_t Bit(int bit) { return uint64_t(1) << bit % 64; }

    std::array<uint64_t, 3> words_ = {};
};
