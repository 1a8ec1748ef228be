/*
 * Zooms the current view in or out. A press of the right button zooms out at once; any other only
 * notes the direction, and OnRectangle zooms in later. With a selection, a plain click zooms one
 * step without passing a point; otherwise it passes the clicked one.
 */
#include "view/tools/zoom_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "document/score.h"
#include "gui/cursor.h"
#include "gui/event_window.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "texts/editing.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

namespace {

// A smaller rectangle is a click with an unsteady hand (1/32 spaces).
constexpr int kSmallestRectangle = 6;

bool HasSelection(const ScoreView& view) {
    return !view.GetMusic().GetSelectionList().IsEmpty();
}

} // namespace

ZoomTool::ZoomTool(const PartSelection& part, ScoreViewOwner& owner)
    : Tool(part, owner, Command::ZoomTool, nullptr, String()), viewOwner_(owner) {}

ZoomTool::~ZoomTool() {
    // A tool that keeps no cursor leaves the toolbar button alone.
    if (GetKeptCursor()) viewOwner_.SetToolbarButtonState(Command::ZoomTool, false);
}

// Only the current tool is asked for its cursor.
Cursor* ZoomTool::GetCursor() {
    if (!GetKeptCursor()) {
        KeepCursor(std::make_unique<Cursor>(ResId(2108_cursor)));
        viewOwner_.SetToolbarButtonState(Command::ZoomTool, true);
    }
    return GetKeptCursor();
}

String ZoomTool::GetPrompt(const Score*) const {
    return ResId(Texts::DrawRectangle).GetString();
}

void ZoomTool::OnScoreClick(const ToolClick& click, ToolResult&) {
    // Set before the view is looked up, because IsRectangleTool answers with it.
    zoomsIn_ = click.button != kRightButton;
    ScoreView* const view = viewOwner_.GetCurrentView();
    if (!view) return;
    view->SetFocus();
    if (zoomsIn_) return; // when the button comes up
    // ZoomStepAt takes x in the row of pages, so the left edge of the page is added to the click's
    // own x.
    if (HasSelection(*view))
        view->ZoomOneStep(false);
    else
        view->ZoomStepAt(false, view->GetGeometry().GetPageRect(click.pageIndex).left + click.x,
                         click.y);
}

void ZoomTool::OnRectangle(const ScoreRect& area) {
    ScoreView* const view = viewOwner_.GetCurrentView();
    if (!view) return;
    // The width alone decides: 5 is a click, 6 a rectangle.
    if (area.Width() >= kSmallestRectangle)
        view->ZoomToRectangle(area);
    else if (HasSelection(*view))
        view->ZoomOneStep(true);
    else
        view->ZoomStepAt(true, area.CentreX(), area.CentreY());
}
