/*
 * One mark of a slur, at its start or its end; MatchEnd copies into the start what CreateItem
 * needs of the end.
 */
#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

class SlurNode : public LineItemNode {
public:
    SlurNode(const XMLNode& element, int graceNumber);

    int GetGraceNumber() const override { return graceNumber_; }
    Kind GetKind() const override { return Kind::Slur; }
    bool IsStart() const override { return isStart_; }
    void MatchEnd(const LineItemNode& end) override;
    const MeasureItemNode* GetLastNote() const { return lastNote_; } // null for a slur without end
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    bool isStart_;
    // Held to 255 at most by the constructor: 300 is kept as 255.
    uint8_t graceNumber_;
    // Stays 0 until MatchEnd.
    uint8_t endGraceNumber_ = 0;
    const MeasureItemNode* lastNote_ = nullptr;
};
