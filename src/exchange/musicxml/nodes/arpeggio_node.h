#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// The sign for a spread chord. Those of two staves with one number are one.
class ArpeggioNode : public MeasureItemNode {
public:
    explicit ArpeggioNode(const XMLNode& element);
    int GetNumber() const { return number_; }       // 0 for none
    int GetStaff() const override { return staff; } // with the heads, also of another stave's voice
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    enum class Direction : uint8_t { None, Up, Down };

    int number_;
    Direction direction_ = Direction::None;
};
