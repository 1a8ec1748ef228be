#pragma once

#include "score/stream/score_out_memory.h"

// Writes a score with the values that files of an earlier version had.
class FileOfVersion : public ScoreOutMemory {
public:
    explicit FileOfVersion(uint32_t version) { version_ = version; }

    std::vector<uint8_t> Finish() {
        constexpr int versionOffset = 10;
        std::vector<uint8_t> bytes = ScoreOutMemory::Finish();
        for (int i = 0; i < 4; ++i)
            bytes[versionOffset + i] = static_cast<uint8_t>(version_ >> (24 - 8 * i));
        return bytes;
    }
};
