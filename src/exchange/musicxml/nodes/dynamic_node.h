/*
 * Keeps the name and side of a dynamic until its text can be placed in the score.
 */
#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"
#include "exchange/musicxml/text_placement.h"

// "mf", "sfz" ...
class DynamicNode : public MeasureItemNode {
public:
    DynamicNode(const String& name, TextSide side) : name_(name), side_(side) {}
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    String name_;
    TextSide side_;
};
