#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

// "8va" and its like. Files give the notes under it as they sound; they are written so many octaves
// away from there.
class OctaveShiftNode : public LineItemNode {
public:
    explicit OctaveShiftNode(const XMLNode& element);

    Kind GetKind() const override { return Kind::OctaveShift; }
    bool IsStart() const override { return isStart_; }
    // Upwards; 0 when there is no line for it.
    int GetOctaves() const { return octaves_; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    bool isStart_;
    int octaves_ = 0;
};
