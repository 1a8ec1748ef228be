#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

#include <map>
#include <tuple>
#include <vector>

class MeasureTimeline;
class SlurNode;

// Finds the ends of the lines of a part: every end closes the line of its kind, voice and number
// that was begun last.
class LineMatcher {
public:
    explicit LineMatcher(const MeasureTimeline& timeline) : timeline_(timeline) {}
    void Add(MeasureItemNode& item, int measure);
    // Files write one voice after the other: a slur between them can end before it begins. So these
    // are matched in the order of time, once all are there.
    void FinishSlurs();

private:
    struct Start {
        LineItemNode* line = nullptr;
        int measure = 0;
    };
    struct SlurEdge {
        SlurNode* slur;
        int measure;
    };

    void Match(LineItemNode& line, int measure);
    Start* FindStart(const LineItemNode& end);

    const MeasureTimeline& timeline_;
    std::map<std::tuple<LineItemNode::Kind, int, int>, Start> starts_; // by number and voice
    std::vector<SlurEdge> slurs_;
};
