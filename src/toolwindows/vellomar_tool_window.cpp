/*
 * Decides when a tool window is visible and where it stands. Every change of view, playback or
 * recording ends in UpdateVisibility, which weighs the user's wish against the state of the view
 * and calls Show or Hide. The first Show places the window from its anchors; later the user's
 * moves rewrite the anchors, and these are what is saved.
 */
#include "toolwindows/vellomar_tool_window.h"

#include "core/tree/tree_node.h"
#include "gui/monitors.h"
#include "gui/screen.h"
#include "playback/playback_preferences.h"
#include "toolwindows/tool_window_host.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/tool.h"

namespace {

SIZE SizeOf(const GuiWindow& window) {
    return {window.GetWidth(), window.GetHeight()};
}

} // namespace

VellomarToolWindow::VellomarToolWindow(ToolWindowHost& host, const Setup& setup)
    : GuiPopupWindow(&host.GetFrame(), String(), 0, 0, setup.size.cx, setup.size.cy, setup.style),
      host_(host),
      setup_(setup), anchors_{.vertical = setup.vertical, .horizontal = setup.horizontal},
      isShownByUser_(setup.isShown) {
    SetKeyTarget(&host.GetFrame());
    host.AddObserver(*this);
}

VellomarToolWindow::~VellomarToolWindow() {
    host_.RemoveObserver(*this);
}

// --- Showing and hiding ---

void VellomarToolWindow::ActiveViewChanged(ScoreView* view) {
    view_ = view;
    // Keys go to the score, or to the main window while there is none.
    SetKeyTarget(view ? static_cast<GuiWindow*>(view) : &host_.GetFrame());
    UpdateVisibility();
}

void VellomarToolWindow::UpdateVisibility() {
    // Only windows that do not stay during playback are affected, and the preference can keep even
    // those.
    const bool isInTheWay = view_ && view_->IsPlayingThisScore() && !StaysDuringPlayback() &&
                            !host_.GetPlaybackPreferences().showKeypad;
    // A window that is already visible is not shown again, because Show also repaints it and moves
    // the focus.
    if (host_.AreToolWindowsHidden() || !view_ || !isShownByUser_ || isInTheWay)
        Hide();
    else if (!IsVisible())
        Show();
}

void VellomarToolWindow::Show() {
    if (!isShownByUser_ || !view_ || !CanShow()) return;
    // Done once, at the first showing, so LoadPlacement must come before that to have an effect on
    // the place.
    if (!isPlaced_) PlaceInitially();
    GuiPopupWindow::Show();
    Invalidate();
    ReturnFocus();
}

bool VellomarToolWindow::OnClose() {
    host_.HideToolWindow(*this);
    return false;
}

void VellomarToolWindow::ReturnFocus() const {
    if (view_)
        view_->SetFocus();
    else
        host_.GetFrame().SetFocus();
}

const Tool* VellomarToolWindow::GetToolInUse() const {
    const Tool* const tool = host_.GetViewOwner().GetTool();
    return tool && !tool->IsArrowTool() ? tool : nullptr;
}

// --- Places ---

void VellomarToolWindow::PlaceInitially() {
    const SIZE size = SizeOf(*this);
    const RECT frame = host_.GetToolWindowArea();
    // The anchors may point off the screen, for instance after a change of resolution; KeepInside
    // corrects that.
    const POINT place = KeepInside(anchors_.GetPosition(size, frame), size, GetWorkArea());
    SetPosition(place.x, place.y);
    // Falls back to the middle of the main window: between 0 and 1000, a width of 200 starts at
    // 400.
    if (!IsWindowOnAnyMonitor(*this)) // one was taken away
        SetPosition((frame.left + frame.right - size.cx) / 2,
                    (frame.top + frame.bottom - size.cy) / 2);
    isPlaced_ = true;
}

void VellomarToolWindow::KeepOnScreen() {
    const RECT place = GetScreenRectangle();
    const POINT inside = KeepInside({place.left, place.top}, SizeOf(*this), GetWorkArea());
    if (inside.x != place.left || inside.y != place.top) SetPosition(inside.x, inside.y);
}

// The user has moved it. Near the edge of the main window it lines up with that.
void VellomarToolWindow::OnExitSizeMove() {
    const GuiWindow& frame = host_.GetFrame();
    const RECT around = host_.GetToolWindowArea();
    // On another monitor the window stays exactly where it was dropped.
    const bool snaps = AreWindowsOnSameMonitor(*this, frame);
    anchors_ = WindowAnchors::Of(GetScreenRectangle(), around, snaps);
    if (snaps) {
        const SIZE size = SizeOf(*this);
        // Placed again from the anchors just taken, so that what is saved and what is seen agree.
        const POINT place = KeepReachable(anchors_.GetPosition(size, around), size, GetWorkArea());
        SetPosition(place.x, place.y);
    }
    ReturnFocus();
}

void VellomarToolWindow::SavePlacement(TreeNode& node) const {
    anchors_.Store(node);
    // Stores the wish, not the present visibility: a window hidden only for want of a score comes
    // back next time.
    node.AddChild(u"Visible", isShownByUser_);
}

void VellomarToolWindow::LoadPlacement(const TreeNode& node) {
    anchors_.Load(node);
    SetShownByUser(node.GetBool(u"Visible"));
}
