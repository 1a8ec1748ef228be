/*
 * Stores a mask as six 32-bit words, the lower half of each 64-bit word first.
 */
#include "score/bit_mask192.h"

#include "score/items/type_codes.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

namespace {

constexpr int kWordsInFile = 6;
constexpr int kWordBits = 32;

} // namespace

void BitMask192::Write(ScoreOutStream& stream) const {
    stream.BeginObject(TypeCode::BitMask192);
    stream.BeginList(u"Masks", kWordsInFile);
    for (int i = 0; i < kWordsInFile; ++i) {
        stream.WriteIndent();
        // The shift is 0 or 32: word 3 is the upper half of words_[1], the bits 96 to 127.
        stream.WriteUInt32(static_cast<uint32_t>(words_[i / 2] >> i % 2 * kWordBits));
        stream.EndLine();
    }
    stream.EndList();
    stream.EndObject();
}

void BitMask192::Read(ScoreInStream& stream) {
    // The words are or-ed in below, so old bits would otherwise stay.
    ClearAll();
    stream.BeginObject(TypeCode::BitMask192);
    stream.List(u"Masks", [&](int32_t i) {
        // Words beyond the sixth are still read, then dropped. 64 bits are needed for the shift by
        // 32.
        const uint64_t word = stream.ReadUInt32();
        if (i < kWordsInFile) words_[i / 2] |= word << i % 2 * kWordBits;
    });
    stream.EndObject();
}
