#pragma once

#include <cstdint>
#include <vector>

class DefaultInstrument;
class TreeNode;

// An instrument that gets lines of its section, and those that double it. Transpositions are added
// to the notes that it gets: diatonic steps, and quarter tones.
struct ArrangeInstrument {
    ArrangeInstrument() = default;
    explicit ArrangeInstrument(const DefaultInstrument& entry) : instrument(&entry) {}
    explicit ArrangeInstrument(const TreeNode& node);
    void Write(TreeNode& node) const;

    const DefaultInstrument* instrument = nullptr; // null: nobody knows it here
    int16_t diatTransposition = 0;
    int16_t chromTransposition = 0;
    std::vector<ArrangeInstrument> children;

    // What it plays with ease, as the notes were before they were transposed for it.
    struct Range {
        int lowest;
        int highest;
    };
    Range GetRange() const;

    bool operator==(const ArrangeInstrument&) const = default;
};
