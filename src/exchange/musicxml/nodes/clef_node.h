/*
 * Holds a clef as a style id, chosen on reading, until the score's own clef is made from it.
 */
#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/housestyle/style_id.h"

class ClefNode : public MeasureItemNode {
public:
    explicit ClefNode(const XMLNode& element);
    bool IsOfTablature() const { return clef_ == StyleIds::ClefTab; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    StyleId clef_;
    bool isHidden_;
};
