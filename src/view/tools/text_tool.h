#pragma once

#include "score/housestyle/style_id.h"
#include "view/tools/tool.h"

class Bar;
class Page;
class ScoreViewOwner;
class TextStyle;

// Creates a text in one text style and opens it for typing: on a stave, or for the whole system.
class TextTool : public Tool {
public:
    // Invalid when the score has no such style.
    TextTool(const PartSelection& part, ScoreViewOwner& owner, const Score& score,
             const StyleId& style);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<TextTool>(*this); }

    String GetPrompt(const Score* score) const override;
    bool AwaitsTyping() const override { return true; }
    std::optional<FoundPlace> FindPlace(const ToolClick& click) const override;
    void OnScoreClick(const ToolClick& click, ToolResult& result) override;
    void Place(const ToolTarget& target, ToolResult& result) override;
    bool BelongsToNote() const override { return true; }
    std::shared_ptr<Item> CreateItem() override; // null where the text stands at the selection

private:
    // Null when it was deleted meanwhile.
    TextStyle* FindStyle() const;
    void HangOnFirstBar(const Page& page, FoundPlace& place) const;
    bool StandsAtClick(const ToolTarget& target) const;
    void Create(const ToolTarget& target);
    std::shared_ptr<Item> MakeText(const ToolTarget& target, const Bar& bar) const;

    ScoreViewOwner& owner_;
    StyleId style_;
};
