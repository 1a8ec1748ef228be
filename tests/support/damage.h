#pragma once

#include "score/stream/score_in_stream.h"
#include "score/stream/score_stream_errors.h"

#include <random>
#include <vector>

// Reads damaged copies of a score file: `read(stream)` may throw, but nothing else. Answers how
// many were refused.
//
// Scrambled and compressed, nearly every change is caught early, so that half of the copies have a
// plain body.
template <typename Read>
int ReadDamaged(const std::vector<uint8_t>& file, int rounds, Read read) {
    constexpr size_t headerSize = 22;
    std::vector<uint8_t> plain(file.begin(), file.begin() + headerSize);
    plain.back() = WideStrings | WrittenByEditor;
    for (ScoreInStream in(file);;) {
        try {
            plain.push_back(in.ReadUInt8());
        } catch (const Exception&) {
            break;
        }
    }

    std::mt19937 random(1);
    int refused = 0;
    for (const std::vector<uint8_t>& whole : {file, plain}) {
        for (int round = 0; round < rounds; ++round) {
            std::vector<uint8_t> damaged = whole;
            if (round % 4 == 0) damaged.resize(random() % damaged.size());
            for (int i = 0; i < 3 && !damaged.empty(); ++i)
                damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
            try {
                ScoreInStream in(damaged);
                read(in);
            } catch (const Exception&) {
                ++refused;
            }
        }
    }
    return refused;
}
