#pragma once

#include "exchange/musicxml/nodes/barline_node.h"
#include "exchange/musicxml/nodes/line_item_node.h"
#include "score/housestyle/style_id.h"

#include <vector>

class HouseStyle;
class LineStyle;

// The start or end of a first-time bar and its like.
class EndingNode : public LineItemNode {
public:
    // Of a barline.
    EndingNode(const XMLNode& element, BarlineNode::Location location);

    // Once the length of its measure is known.
    void PlaceIn(int barLength);
    Kind GetKind() const override { return Kind::Ending; }
    bool IsStart() const override { return type_ == Type::Start; }
    void MatchEnd(const LineItemNode& end) override;
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    enum class Type { Start, Stop, Discontinue };

    const StyleId& GetUsualStyle() const;
    LineStyle* ChooseStyle(HouseStyle& house) const;
    String WritePasses() const;
    uint8_t GetPasses() const; // a bit for each

    String numbers_;
    std::vector<int> passes_;
    Type type_;
    BarlineNode::Location location_;
    bool isClosed_ = true;
};
