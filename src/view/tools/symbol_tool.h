#pragma once

#include "view/tools/placing_tool.h"

// Puts a symbol of the score's house style beside the notes of a stave, or over the system.
class SymbolTool : public PlacingTool {
public:
    // By its position in the list of symbols. Sizes are those of SymbolItem.
    SymbolTool(const PartSelection& part, ToolOwner& owner, const Score& score, int symbol,
               uint8_t size = 0, bool isForSystem = false);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<SymbolTool>(*this); }
    bool BelongsToNote() const override { return true; }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    int symbol_;
    uint8_t size_;
    bool isForSystem_;
};
