/*
 * One mark of a hairpin, which its type makes either a beginning with a direction or an end.
 */
#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"
#include "exchange/musicxml/text_placement.h"

// A hairpin.
class WedgeNode : public LineItemNode {
public:
    WedgeNode(const XMLNode& element, TextSide side);

    Kind GetKind() const override { return Kind::Wedge; }
    bool IsStart() const override { return type_ != Type::Stop; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    enum class Type { Crescendo, Diminuendo, Stop };

    Type type_ = Type::Stop;
    // Used by CreateItem for the sign of the height.
    TextSide side_;
};
