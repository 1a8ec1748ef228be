#pragma once

#include "score/painting/ink.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// How far up and down the notes of one stave reach, with all that stands fast at them, from the
// left of the page to its right. On the page, in 1/32 spaces.
class StaveOutline : public InkListener {
public:
    // The edges of the stave itself.
    void Begin(int top, int bottom);
    void AddInk(const PageRect& box) override;

    int GetStaveTop() const { return staveTop_; }
    int GetStaveBottom() const { return staveBottom_; }
    int GetStaveMiddle() const { return (staveTop_ + staveBottom_) / 2; }
    // Between two places, those included.
    int FindTop(int left, int right) const;
    int FindBottom(int left, int right) const;

    const std::vector<PageRect>& GetInkBetweenStaves() const { return between_; }

private:
    friend class BetweenStaves;
    struct Reach {
        int16_t top;
        int16_t bottom;
    };

    static constexpr int kStep = 8; // a quarter of a space for each entry

    int staveTop_ = 0;
    int staveBottom_ = 0;
    std::vector<Reach> reaches_;
    std::vector<PageRect> between_;
};

// Beams between two staves lie half way, however far apart those are, and stems reach them: signs
// of both keep clear of them, also between stave and beam, and the staves need no room for them.
class BetweenStaves : public InkListener {
public:
    void Add(StaveOutline& outline) {
        if (std::ranges::find(outlines_, &outline) == outlines_.end())
            outlines_.push_back(&outline);
    }
    void AddInk(const PageRect& box) override {
        for (StaveOutline* const outline : outlines_)
            outline->between_.push_back(box);
    }

private:
    std::vector<StaveOutline*> outlines_;
};

// How far the middles of two staves have to stand apart for all that stands between them to be
// clear of each other, from one place to another.
int FindStaveDistance(const StaveOutline& upper, const StaveOutline& lower, int left, int right);
