#pragma once

#include "score/engraving/stave_outline.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

class System;

// The room that the staves of a line need for what stands in it, whatever they have. It is measured
// with all of them at the usual distance.
struct LineRoom {
    std::vector<int> gaps; // from the middle of each stave to that of the next one, at least
    StaveOutline top;      // the first stave
    StaveOutline bottom;   // the last one
};

// The lines of one part that were measured. They are kept until something in them changes.
class MeasuredLines {
public:
    std::shared_ptr<const LineRoom> Find(const System& system) const; // null: it wasn't measured
    void Add(const System& system, std::shared_ptr<const LineRoom> room);
    // Those that show something of the bars, or of their neighbours.
    void Forget(int firstBar, int lastBar);

private:
    struct Line {
        int endBar;
        uint64_t shape;
        std::shared_ptr<const LineRoom> room;
    };
    std::multimap<int, Line> lines_; // by first bar
};
