#pragma once

#include "score/items/item_create_spec.h"
#include "view/caret_owner.h"

#include <memory>
#include <vector>

class EditContext;
class Score;
class ScoreViewOwner;
class Tool;
class VellomarMainWindowCallback;

// Keeps the tool and the caret that all views share, and brings them back on undo.
class ToolKeeper {
public:
    ToolKeeper(ScoreViewOwner& owner, VellomarMainWindowCallback& followers);
    ~ToolKeeper();

    Tool* GetTool() const { return tool_.get(); }
    void SetTool(std::unique_ptr<Tool> tool, const EditContext& edit);
    // The one that follows when another tool has done its work.
    void SelectDefaultTool(const EditContext& edit);
    void ScoreClosing(const Score& score); // its tools go with it
    // Step by step back to the arrow.
    void Escape(const EditContext& edit);

    const Caret& GetCaret() const { return caret_; }
    void SetCaret(const Caret& caret, const EditContext& edit);

private:
    std::unique_ptr<Tool> MakeArrow() const;
    bool ServesCurrentScore() const;

    ScoreViewOwner& owner_;
    VellomarMainWindowCallback& followers_; // are told of every other tool
    std::unique_ptr<Tool> tool_;
    std::vector<ItemCreateSpec> noteValue_; // of the notes that were entered last
    Caret caret_;
};
