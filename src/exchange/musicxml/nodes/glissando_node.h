#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

// A line from a note to the next: a "glissando" is wavy, a "slide" straight, where they don't say.
class GlissandoNode : public LineItemNode {
public:
    // Null for other elements.
    static std::unique_ptr<GlissandoNode> Read(const XMLNode& element);

    Kind GetKind() const override { return isSlide_ ? Kind::Slide : Kind::Glissando; }
    bool IsStart() const override { return isStart_; }
    // Without heights: it is aimed at its notes once they are there.
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    explicit GlissandoNode(const XMLNode& element);

    bool isSlide_;
    bool isStart_;
    bool isWavy_;
};
