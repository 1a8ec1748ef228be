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
    // The whole stands elsewhere on the page.
    void MoveTo(int staveMiddle) { middle_ = staveMiddle; }

    int GetStaveTop() const { return middle_ + half_; }
    int GetStaveBottom() const { return middle_ - half_; }
    int GetStaveMiddle() const { return middle_; }
    // Between two places, those included.
    int FindTop(int left, int right) const;
    int FindBottom(int left, int right) const;

    // Rehearsal marks are looked for under the line above, and not beside what hangs from it.
    void AddRehearsalMark(const PageRect& box);
    bool HasRehearsalMarks() const { return marksTop_ > 0; }
    int GetTopOfMarks() const { return middle_ + marksTop_; }

    const std::vector<PageRect>& GetInkBetweenStaves() const { return between_; }

private:
    friend class BetweenStaves;
    struct Reach { // from the middle of the stave
        int16_t top;
        int16_t bottom;
    };

    static constexpr int kStep = 8; // a quarter of a space for each entry

    int middle_ = 0;
    int half_ = 0;
    int marksTop_ = 0;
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
// The same for the last stave of a line and the first one of the next.
int FindLineDistance(const StaveOutline& upper, const StaveOutline& lower, int left, int right);
