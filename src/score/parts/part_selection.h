#pragma once

#include <cstdint>

// Dynamic parts are known by number; the full score is one of them.
constexpr int32_t kFullScore = -1;

// The part that a look-up or an edit is about.
struct PartSelection {
    int32_t part = kFullScore;
    bool clear = false; // the edit removes the part's own value, so that it follows the score again
    bool force = false; // store and record even when the value does not change

    PartSelection() = default;
    explicit PartSelection(int32_t partId) : part(partId) {}
};
