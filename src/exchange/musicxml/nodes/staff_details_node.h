#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/housestyle/stave_type.h"

class HouseStyle;

// How many lines a staff has, and the strings of tablature.
class StaffDetailsNode : public MeasureItemNode {
public:
    explicit StaffDetailsNode(const XMLNode& element);

    int GetLines() const { return lines_; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    StaveType* ChooseStaveType(HouseStyle& styles) const;

    StaveType::Tuning pitches_; // the lowest string first
    StaveType::Tuning steps_;
    int lines_;
    bool showsLetters_;
};
