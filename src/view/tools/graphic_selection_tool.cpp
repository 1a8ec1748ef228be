/*
 * Ties the toolbar button to the cursor: the first request for the cursor makes it and presses the
 * button, and the destructor releases the button again. The drawing of the rectangle isn't done
 * here.
 */
#include "view/tools/graphic_selection_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "gui/cursor.h"
#include "texts/editing.h"
#include "view/score_view_owner.h"

GraphicSelectionTool::GraphicSelectionTool(const PartSelection& part, ScoreViewOwner& owner)
    : Tool(part, owner, Command::SelectGraphic, nullptr, String()), viewOwner_(owner) {}

GraphicSelectionTool::~GraphicSelectionTool() {
    // Without a cursor this tool wasn't the current one, and the button may belong to another.
    if (GetKeptCursor()) viewOwner_.SetToolbarButtonState(Command::SelectGraphic, false);
}

std::unique_ptr<Tool> GraphicSelectionTool::Clone() const {
    return std::make_unique<GraphicSelectionTool>(*this);
}

// Only the current tool is asked for its cursor.
Cursor* GraphicSelectionTool::GetCursor() {
    if (!GetKeptCursor()) {
        KeepCursor(std::make_unique<Cursor>(StandardCursor::Cross));
        viewOwner_.SetToolbarButtonState(Command::SelectGraphic, true);
    }
    return GetKeptCursor();
}

String GraphicSelectionTool::GetPrompt(const Score*) const {
    return ResId(Texts::DrawRectangle).GetString();
}
