#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// From here on, signs stand in place of the music that they repeat, or no longer do.
class MeasureRepeatNode : public MeasureItemNode {
public:
    // Null for another style of the measures.
    static std::unique_ptr<MeasureRepeatNode> Read(const XMLNode& measureStyle);

    int GetBars() const { return bars_; } // that a sign repeats, or 0
    bool IsForWholePart() const override { return isForWholePart_; }
    std::shared_ptr<Item> CreateItem(ItemTarget&) const override { return nullptr; }

private:
    int bars_ = 0;
    bool isForWholePart_ = false;
};
