#pragma once

#include "transcription/part_divider.h"
#include "transcription/played_note.h"

// Tells which hand of a pianist played what, bar after bar: hands reach a ninth, would rather not
// jump, keep to their sides, and go on with what they began.
class HandSeparator : private PartDivider {
public:
    // The pitches of the middle lines of their staves, in quarter tones.
    HandSeparator(int right, int left) : middles_{right, left} {}

    // For the notes before `end`. Later ones tell where the hands are going.
    void Separate(std::span<PlayedNote> notes, int32_t end);

private:
    float Judge(const Places& before, const Moment& moment, size_t split) const override;
    float JudgeHand(Part hand, const Place& before, std::span<const Key> keys, int32_t start) const;

    std::array<int, 2> middles_;
    Places places_; // at the end of what was separated
};
