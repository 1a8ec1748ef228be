#include "gui/frame/status_bar.h"

#include "core/containers/value_array.h"
#include "platform/common_controls.h"
#include "platform/window.h"

namespace {

constexpr DWORD kAtBottom = 0x0003;
constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_BORDER | SBARS_SIZEGRIP | kAtBottom;

LPARAM AsParameter(const String& text) {
    return reinterpret_cast<LPARAM>(text.Chars());
}

} // namespace

StatusBar::StatusBar(EventWindow* parent, int id) : GuiControlWindow(parent, id, NoWindowYet()) {
    if (!CreateControl(u"msctls_statusbar32", String(), kStyle, 0, 0, 0, 0)) return;
    AttachControl(handle_);
    Show();
}

void StatusBar::Send(UINT message, WPARAM wParam, LPARAM lParam) {
    SendMessage(handle_, message, wParam, lParam);
}

void StatusBar::SetParts(const TVArray<int>& rightEdges) {
    Send(SB_SETPARTS, static_cast<WPARAM>(rightEdges.Count()),
         reinterpret_cast<LPARAM>(rightEdges.begin()));
    UpdateWindow(handle_);
}

void StatusBar::SetText(int part, const String& text) {
    Send(SB_SETTEXT, static_cast<WPARAM>(part), AsParameter(text));
    UpdateWindow(handle_);
}

void StatusBar::SetPopOutText(int part, const String& text) {
    Send(SB_SETTEXT, static_cast<WPARAM>(part) | SBT_POPOUT, AsParameter(text));
    UpdateWindow(handle_);
}

void StatusBar::SetSimpleText(const String& text) {
    Send(SB_SIMPLE, TRUE, 0);
    Send(SB_SETTEXT, SB_SIMPLEID, AsParameter(text));
    UpdateWindow(handle_);
}

void StatusBar::EndSimple() {
    Send(SB_SIMPLE, FALSE, 0);
    UpdateWindow(handle_);
}
