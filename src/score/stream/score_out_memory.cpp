#include "score/stream/score_out_memory.h"

ScoreOutMemory::ScoreOutMemory(const ScoreOutForm& form) : ScoreOutStream(form) {
    WriteHeader();
}

std::vector<uint8_t> ScoreOutMemory::Finish() {
    ScoreOutStream::Finish();
    if (!IsTextForm())
        for (int i = 0; i < 4; ++i)
            m_bytes[kChecksumOffset + i] = static_cast<uint8_t>(GetChecksum() >> (24 - 8 * i));
    return std::move(m_bytes);
}

void ScoreOutMemory::WriteToSink(const uint8_t* bytes, size_t count) {
    m_bytes.insert(m_bytes.end(), bytes, bytes + count);
}
