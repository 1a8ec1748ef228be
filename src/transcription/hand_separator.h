#pragma once

#include "transcription/part_divider.h"
#include "transcription/played_note.h"

#include <climits>
#include <optional>

// Tells which hand of a pianist played what, bar after bar: hands reach a ninth, would rather not
// jump, keep to their sides, and go on with what they began.
class HandSeparator : private PartDivider {
public:
    // The pitches of the middle lines of their staves, in quarter tones.
    HandSeparator(int right, int left) : middles_{right, left} {}

    // For the notes before `end`. Later ones tell where the hands are going. Who writes music has
    // no hand take over from one that rests.
    enum class Source { Played, Written };
    void Separate(std::span<PlayedNote> notes, int32_t end, Source source);

private:
    float Judge(const Places& before, const Moment& moment, size_t split) const override;
    float JudgeHand(Part hand, const Place& before, std::span<const Key> keys, int32_t start) const;

    std::optional<Part> FindOnlyHand(std::span<const Moment> moments, int32_t end) const;

    // Pitches that a hand has played.
    struct Range {
        int lowest = INT_MAX;
        int highest = INT_MIN;
        bool IsEmpty() const { return lowest > highest; }
    };

    std::array<int, 2> middles_;
    std::array<Range, 2> ranges_;
    Places places_; // at the end of what was separated
};
