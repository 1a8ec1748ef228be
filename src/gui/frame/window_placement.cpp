#include "gui/frame/window_placement.h"

#include "core/tree/tree_node.h"
#include "gui/gui_window.h"
#include "platform/session.h"

namespace {

constexpr int kLeastSize = 100;

void BringNear(LONG& from, LONG& to, int screenSize) {
    if (from < -screenSize) from = 0;
    if (to < -screenSize) to = from + kLeastSize;
}

} // namespace

WindowPlacement::WindowPlacement() : WINDOWPLACEMENT{} {
    length = sizeof(WINDOWPLACEMENT);
}

void WindowPlacement::TakeFrom(const GuiWindow& window) {
    GetWindowPlacement(window.GetHandle(), this);
}

void WindowPlacement::ApplyTo(const GuiWindow& window) const {
    SetWindowPlacement(window.GetHandle(), this);
}

void WindowPlacement::Store(TreeNode& node) const {
    node.AddChild(u"Flags"_s, static_cast<int32_t>(flags));
    node.AddChild(u"ShowCmd"_s, static_cast<int32_t>(showCmd));
    node.AddRect(u"NormalPosition"_s, {rcNormalPosition.left, rcNormalPosition.top,
                                       rcNormalPosition.right, rcNormalPosition.bottom});
}

void WindowPlacement::Load(const TreeNode* node) {
    const TreeNode none;
    const TreeNode& stored = node ? *node : none;
    flags = static_cast<UINT>(stored.GetInt(u"Flags"));
    showCmd = static_cast<UINT>(stored.GetInt(u"ShowCmd"));
    const TreeRect place =
        stored.GetRect(u"NormalPosition", TreeRect{0, 0, kLeastSize, kLeastSize});
    rcNormalPosition = {place.left, place.top, place.right, place.bottom};
    ptMaxPosition = {-1, -1};
    const RECT screen = GetDesktopArea();
    BringNear(rcNormalPosition.left, rcNormalPosition.right, screen.right);
    BringNear(rcNormalPosition.top, rcNormalPosition.bottom, screen.bottom);
}
