#pragma once

#include "score/stream/score_out_stream.h"

// Writes a score into memory: `ScoreInStream(out.Finish())` reads it back.
class ScoreOutMemory : public ScoreOutStream {
public:
    explicit ScoreOutMemory(const ScoreOutForm& form = {});

    // Completes the score and gives it away.
    std::vector<uint8_t> Finish();

private:
    void WriteToSink(const uint8_t* bytes, size_t count) override;

    std::vector<uint8_t> bytes_;
};
