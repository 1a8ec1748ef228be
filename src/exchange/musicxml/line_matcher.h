#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

#include <map>
#include <utility>
#include <vector>

class MeasureTimeline;
class NoteNode;

// Finds the ends of the lines of a part. Files write one voice after the other, so that a line from
// one to another can end before it begins: all are matched in the order of time, once they are
// there.
class LineMatcher {
public:
    explicit LineMatcher(const MeasureTimeline& timeline) : timeline_(timeline) {}
    void Add(MeasureItemNode& item, int measure);
    void Finish();

private:
    struct Edge {
        LineItemNode* line;
        int measure;
    };

    void Match(const Edge& edge);
    Edge* FindStart(const LineItemNode& end);
    bool EndWithNextPedal(const Edge& start) const;
    void EndWithFirstNote(const Edge& start) const;
    void DropDoubledSlurs();

    const MeasureTimeline& timeline_;
    std::vector<Edge> edges_;
    std::map<std::pair<LineItemNode::Kind, int>, std::vector<Edge>> starts_; // by number
    std::multimap<int, const NoteNode*> notes_;                              // by measure
};
