#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

// From here on, signs stand in place of the music that they repeat, or no longer do.
class MeasureRepeatNode : public MeasureItemNode {
public:
    // Null for another style of the measures.
    static std::unique_ptr<MeasureRepeatNode> Read(const XMLNode& measureStyle);

    int GetBars() const { return bars_; } // that a sign repeats, or 0
    std::unique_ptr<MeasureItemNode> Copy() const override {
        return std::make_unique<MeasureRepeatNode>(*this);
    }
    std::shared_ptr<Item> CreateItem(ItemTarget&) const override { return nullptr; }

private:
    int bars_ = 0;
};
