#pragma once

#include <cstdint>

class BeamGroups;

// Walks the beats of a bar: groups of two or three units of the time signature.
class BeatIterator {
public:
    explicit BeatIterator(const BeamGroups& meter);

    int Start() const { return start_; }
    int End() const { return start_ + Length(); }
    int Unit() const { return unit_; }
    bool IsSimple() const { return !(mask_ & 1); } // two units
    int Middle() const { return start_ + unit_; }  // of a simple beat

    void Next();
    void AdvanceTo(int position) {
        while (position >= End())
            Next();
    }

private:
    int Length() const { return IsSimple() ? 2 * unit_ : 3 * unit_; }

    int unit_;
    uint16_t mask_; // bit 0 is the current beat
    int start_ = 0;
};
