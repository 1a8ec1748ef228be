/*
 * Declares the node that holds a rehearsal mark's text, can be asked which numbering styles fit
 * it, and makes the score item.
 */
#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"

class RehearsalMarkNode : public MeasureItemNode {
public:
    explicit RehearsalMarkNode(const XMLNode& element);
    // Whether marks of this style can show it.
    bool HasStyle(int32_t style) const;
    bool IsSystemItem() const override { return true; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    String text_;
};
