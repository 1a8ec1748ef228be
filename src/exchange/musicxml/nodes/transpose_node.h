#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// From here on the staff sounds higher than it is written, or lower.
class TransposeNode : public MeasureItemNode {
public:
    explicit TransposeNode(const XMLNode& element);
    explicit TransposeNode(int ownStaff) { staff = ownStaff; } // that sounds as it is written

    int GetSteps() const { return steps_; }
    int GetSemitones() const { return semitones_; }
    std::unique_ptr<MeasureItemNode> Copy() const override {
        return std::make_unique<TransposeNode>(*this);
    }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    int steps_ = 0;
    int semitones_ = 0;
    bool isByOctaves_ = true;
};
