#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// The sign for a spread chord. Those of two staves with one number are one, and so are those of one
// chord over two staves.
class ArpeggioNode : public MeasureItemNode {
public:
    ArpeggioNode(const XMLNode& element, int chord); // counted in its measure
    int GetNumber() const { return number_; }        // negative: that of the chord
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    enum class Direction : uint8_t { None, Up, Down };

    int number_;
    Direction direction_ = Direction::None;
};
