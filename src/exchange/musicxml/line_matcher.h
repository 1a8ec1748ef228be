#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

#include <map>
#include <tuple>

class MeasureTimeline;

// Finds the ends of the lines of a part: every end closes the line of its kind, voice and number
// that was begun last.
class LineMatcher {
public:
    explicit LineMatcher(const MeasureTimeline& timeline) : timeline_(timeline) {}
    void Add(MeasureItemNode& item, int measure);

private:
    struct Start {
        LineItemNode* line = nullptr;
        int measure = 0;
    };

    Start* FindStart(const LineItemNode& end);

    const MeasureTimeline& timeline_;
    std::map<std::tuple<LineItemNode::Kind, int, int>, Start> starts_; // by number and voice
};
