/*
 * Turns a click into a paste at its exact page coordinates, in whichever score view is current at
 * that moment.
 */
#include "view/tools/paste_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "texts/editing.h"
#include "view/commands/clipboard_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

PasteTool::PasteTool(const PartSelection& part, ScoreViewOwner& owner)
    : Tool(part, owner, Command::Paste, nullptr, String()), viewOwner_(owner) {}

String PasteTool::GetPrompt(const Score*) const {
    return ResId(Texts::ClickToPaste).GetString();
}

std::optional<FoundPlace> PasteTool::FindPlace(const ToolClick& click) const {
    return PlaceFinder(click.page).Find({click.x, click.y, Snap::Nearest});
}

void PasteTool::OnScoreClick(const ToolClick& click, ToolResult&) {
    // Without a current view the click does nothing. PasteAt gets the raw coordinates, not a place
    // from FindPlace.
    if (ScoreView* const view = viewOwner_.GetCurrentView())
        PasteAt(*view, click.page, click.x, click.y);
}
