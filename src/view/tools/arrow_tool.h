#pragma once

#include "view/tools/tool.h"

// The normal mode of the views: clicks and drags select and move objects, the keypad edits what is
// selected. Without a selection, the keypad chooses the voice of what is entered next.
class ArrowTool : public Tool {
public:
    ArrowTool(const PartSelection& part, ToolOwner& owner);
    std::unique_ptr<Tool> Clone() const override;

    Cursor* GetCursor() override;
    String GetPrompt(const Score* score) const override;
    bool WorksDuringPlayback() const override { return true; }
    bool IsArrowTool() const override { return true; }

    ItemTypeSet GetAcceptedKinds() const override;
    ItemCreateSpec GetSpec(int id) const override;
    void ApplySpec(const ItemCreateSpec& value) override;
};
