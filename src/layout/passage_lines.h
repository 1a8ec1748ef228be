#pragma once

#include "layout/layout_source.h"

#include <vector>

class MultirestFinder;

// Spreads the bars of a passage evenly over its lines: 16 bars of which five fit into a line stand
// in four lines of four. A passage ends at a break that the user chose, at the end of the score
// and, with automatic breaks, at a rehearsal mark and its like.
class PassageLines {
public:
    // Lines have a width for bars, and what their clef takes of it. Those after the first one can
    // be wider: their names are short.
    struct Widths {
        int firstLine;
        int laterLines;
        int start;
    };
    PassageLines(const LayoutSource& source, const MultirestFinder& multirests,
                 const Widths& widths)
        : source_(source), multirests_(multirests), widths_(widths) {}

    // The last bar of the line that begins with the bar; 0: the passage goes on for so long that
    // the line may take what fits. A page that is to end at a bar ends the passage, too (0: none).
    int FindLineEnd(int firstBar, int pageEndBar);

    // How many lines share their bars at most.
    static constexpr int kMostLines = 4;

private:
    // Bars that stay together.
    struct Group {
        int lastBar;
        int width;
        int signs; // key and time, where a line begins with it
        bool endsPassage; // at an event, if that leaves well-filled lines
        bool isEnd;
    };
    void Collect(int firstBar, int pageEndBar);
    // `kept`: what every line leaves free.
    int CountLines(size_t count, int kept) const;
    size_t FillLine(size_t first, size_t count, int kept) const;
    bool IsGoodPassage(size_t count) const;
    int WidthOf(size_t first, size_t count) const;
    int LeastFull() const;

    const LayoutSource& source_;
    const MultirestFinder& multirests_;
    Widths widths_;
    std::vector<Group> groups_;
};
