#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

#include <memory>
#include <vector>

// The sustaining pedal: "Ped." or a bracket, until it is released. A change is the end of one line
// and the start of the next.
class PedalNode : public LineItemNode {
public:
    static std::vector<std::unique_ptr<PedalNode>> Read(const XMLNode& element);

    Kind GetKind() const override { return Kind::Pedal; }
    bool IsStart() const override { return isStart_; }
    void MatchEnd(const LineItemNode& end) override;
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    PedalNode(const XMLNode& element, bool isStart);

    bool isStart_;
    bool isChange_;
    bool sustains_; // else it is the sostenuto pedal, which has no line here
    bool hasLine_;
    bool hasSign_;
    bool endsInChange_ = false;
};
