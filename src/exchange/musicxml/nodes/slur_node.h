#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

class SlurNode : public LineItemNode {
public:
    // Grace notes before a note are counted from it.
    SlurNode(const XMLNode& element, int graceNumber);

    int GetGraceNumber() const { return graceNumber_; }
    Kind GetKind() const override { return Kind::Slur; }
    bool IsStart() const override { return isStart_; }
    void MatchEnd(const LineItemNode& end) override;
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    bool isStart_;
    uint8_t graceNumber_;
    uint8_t endGraceNumber_ = 0;
};
