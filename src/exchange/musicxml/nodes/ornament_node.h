#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// A trill, turn or mordent, or a sign behind a note: where that goes, the notes have to tell.
class OrnamentNode : public MeasureItemNode {
public:
    // Null for elements that are none of them.
    static std::unique_ptr<OrnamentNode> Read(const XMLNode& element);
    bool IsBesideNote() const { return isBesideNote_; }
    void ChooseSide(bool isBelow) override {
        if (!hasOwnSide_) isAbove_ = !isBelow;
    }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    OrnamentNode(int symbol, int dx, bool isAbove, bool isBesideNote)
        : symbol_(symbol), dx_(dx), isAbove_(isAbove), isBesideNote_(isBesideNote) {}

    int symbol_; // position in the score's symbols
    int dx_;
    bool isAbove_;
    bool hasOwnSide_ = false;
    bool isBesideNote_;
};
