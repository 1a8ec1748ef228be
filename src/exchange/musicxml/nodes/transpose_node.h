#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// From here on the part sounds higher than it is written, or lower.
class TransposeNode : public MeasureItemNode {
public:
    explicit TransposeNode(const XMLNode& element);
    TransposeNode() = default; // it sounds as written

    int GetSteps() const { return steps_; }
    int GetSemitones() const { return semitones_; }
    bool IsForWholePart() const override { return true; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    int steps_ = 0;
    int semitones_ = 0;
    bool isByOctaves_ = true;
};
