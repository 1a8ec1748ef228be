/*
 * Collects the emitted bytes in a vector and fills in the header's checksum at the end.
 */
#include "score/stream/score_out_memory.h"

ScoreOutMemory::ScoreOutMemory(const ScoreOutForm& form) : ScoreOutStream(form) {
    // The base constructor can't do this, as WriteToSink has no body there yet.
    WriteHeader();
}

std::vector<uint8_t> ScoreOutMemory::Finish() {
    ScoreOutStream::Finish();
    if (!IsTextForm())
        for (int i = 0; i < 4; ++i)
            bytes_[kChecksumOffset + i] = static_cast<uint8_t>(GetChecksum() >> (24 - 8 * i));
    return std::move(bytes_);
}

void ScoreOutMemory::WriteToSink(const uint8_t* bytes, size_t count) {
    bytes_.insert(bytes_.end(), bytes, bytes + count);
}
