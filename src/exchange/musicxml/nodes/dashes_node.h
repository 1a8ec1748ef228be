#pragma once

#include "exchange/musicxml/nodes/line_item_node.h"

class WordsNode;

// The dashes behind words, as in "rit. - - -". Where there is a line for the words, it is one with
// them, and changes the tempo as long as it lasts. Other words stand alone.
class DashesNode : public LineItemNode {
public:
    explicit DashesNode(const XMLNode& element);
    // False when they are no change of tempo that has a line.
    bool TakeWords(const WordsNode& words);

    Kind GetKind() const override { return Kind::Dashes; }
    bool IsStart() const override { return isStart_; }
    bool IsOnSystemStave() const override { return true; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    bool isStart_;
    const StyleId* style_ = nullptr;
};
