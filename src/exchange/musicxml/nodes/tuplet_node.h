#pragma once

#include "exchange/musicxml/nodes/note_node.h"

// The tuplet that begins with a note. Files can tell the time of its notes alone: then nothing is
// to be seen of it.
class TupletNode : public MeasureItemNode {
public:
    TupletNode(const TupletRatio& ratio, bool isShown) : ratio_(ratio), isShown_(isShown) {}
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    TupletRatio ratio_;
    bool isShown_;
};
