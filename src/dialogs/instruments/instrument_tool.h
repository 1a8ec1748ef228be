#pragma once

#include "view/tools/placing_tool.h"

class DefaultInstrument;

// The player of a stave takes another instrument, for several selected bars or from a place on.
class InstrumentTool : public PlacingTool {
public:
    InstrumentTool(const PartSelection& part, ToolOwner& owner,
                   const DefaultInstrument& instrument);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<InstrumentTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    const DefaultInstrument& instrument_;
};
