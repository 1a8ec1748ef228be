#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/signatures/special_barline.h"

// A barline that is no ordinary one.
class BarlineNode : public MeasureItemNode {
public:
    enum class Location { Left, Middle, Right };
    static Location GetLocation(const XMLNode& element);

    // Null for an ordinary one.
    static std::unique_ptr<BarlineNode> Read(const XMLNode& element);
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    BarlineNode(BarlineType type, Location location, int times)
        : type_(type), location_(location), times_(times) {}

    BarlineType type_;
    Location location_;
    int times_; // that a repeat is played; 0: as usual
};
