/*
 * Gives the file version for each save kind and combines body bytes with a xorshift sequence.
 */
#include "score/stream/score_stream_base.h"

uint32_t SaveFormatVersion(int saveKind) {
    switch (saveKind) {
    case 4:
        return FileVersion(27, 27);
    case 3:
        return FileVersion(10, 31);
    case 2:
        return FileVersion(8, 34);
    case 1:
        return FileVersion(2, 0);
    default:
        return 0;
    }
}

// The state is kept between calls, so the piece sizes don't matter. A seed of zero would leave
// every byte unchanged.
void ScoreScrambler::Apply(uint8_t* bytes, size_t count) {
    uint32_t state = state_;
    for (size_t i = 0; i < count; ++i) {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        bytes[i] ^= state >> 24;
    }
    state_ = state;
}
