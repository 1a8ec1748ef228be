#pragma once

#include "arranging/arrange_instrument.h"
#include "core/text/text.h"

#include <cstdint>
#include <vector>

// Instruments that share a group of lines: high woodwind, brass ... Pitches are in quarter tones.
struct ArrangeSection {
    ArrangeSection() = default;
    explicit ArrangeSection(const TreeNode& node);
    void Write(TreeNode& node) const;

    static constexpr int kMostVoices = 4;

    String name;
    int maxVoices = 2; // on one stave; further lines fill the gaps of those there
    // How many lines it gets. 0: no limit (at least one).
    int minStreams = 0;
    int maxStreams = 0;
    int minStreamsPerInst = 0;
    int maxStreamsPerInst = 0;
    // 0: as low, or high, as its lines are.
    uint8_t minChrom2 = 0;
    uint8_t maxChrom2 = 0;
    std::vector<ArrangeInstrument> instruments;

    bool HasRange() const { return minChrom2 != 0 && maxChrom2 != 0; }
    // What its instruments can play together.
    ArrangeInstrument::Range GetInstrumentRange() const;

    bool operator==(const ArrangeSection&) const = default;
};
