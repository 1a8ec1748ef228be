#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// A trill, turn or mordent.
class OrnamentNode : public MeasureItemNode {
public:
    // Null for elements that are none of them.
    static std::unique_ptr<OrnamentNode> Read(const XMLNode& element);
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    OrnamentNode(int symbol, int dx, bool isAbove) : symbol_(symbol), dx_(dx), isAbove_(isAbove) {}

    int symbol_; // position in the score's symbols
    int dx_;
    bool isAbove_;
};
