/*
 * Declares a tool whose click pastes into a score view and leaves the tool result untouched.
 */
#pragma once

#include "view/tools/tool.h"

class ScoreViewOwner;

// Pastes the clipboard where the user clicks.
class PasteTool : public Tool {
public:
    PasteTool(const PartSelection& part, ScoreViewOwner& owner);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<PasteTool>(*this); }

    String GetPrompt(const Score* score) const override;
    std::optional<FoundPlace> FindPlace(const ToolClick& click) const override;
    void OnScoreClick(const ToolClick& click, ToolResult& result) override;

private:
    // A reference, shared by all clones, so the owner must outlive them.
    ScoreViewOwner& viewOwner_;
};
