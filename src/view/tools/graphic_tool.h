#pragma once

#include "view/tools/placing_tool.h"

class GraphicData;

// Puts a picture beside the notes of a stave. The score that it comes into keeps it.
class GraphicTool : public PlacingTool {
public:
    GraphicTool(const PartSelection& part, ToolOwner& owner,
                std::shared_ptr<const GraphicData> picture);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<GraphicTool>(*this); }

    String GetPrompt(const Score*) const override { return String(); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    std::shared_ptr<const GraphicData> picture_;
};
