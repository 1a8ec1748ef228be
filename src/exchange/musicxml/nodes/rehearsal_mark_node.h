#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

class RehearsalMarkNode : public MeasureItemNode {
public:
    explicit RehearsalMarkNode(const XMLNode& element);
    // Answers its own number.
    int CountOnFrom(int previous);
    bool IsSystemItem() const override { return true; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    int mark_ = 0;
    bool isLetter_ = false; // alone
    bool goesOn_ = false;
};
