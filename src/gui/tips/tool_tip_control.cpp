#include "gui/tips/tool_tip_control.h"

#include "gui/tips/tracked_tips.h"
#include "platform/base.h"
#include "platform/common_controls.h"
#include "platform/window.h"

namespace {

constexpr int kFirstDelay = 500; // milliseconds
constexpr int kNextDelay = 100;
constexpr int kShowTime = 65535;

int automaticDelay = -1;

} // namespace

ToolTipControl::ToolTipControl(EventWindow* owner, int controlId)
    : GuiControlWindow(owner, controlId, NoWindowYet()), owner_(owner) {
    if (!Create(u"tooltips_class32", String(), WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP,
                CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, owner))
        return;
    const auto setDelay = [this](WPARAM kind, int milliseconds) {
        SendMessage(handle_, TTM_SETDELAYTIME, kind, MAKELPARAM(milliseconds, 0));
    };
    if (automaticDelay != -1) setDelay(TTDT_AUTOMATIC, automaticDelay);
    setDelay(TTDT_INITIAL, kFirstDelay);
    setDelay(TTDT_AUTOPOP, kShowTime);
    setDelay(TTDT_RESHOW, kNextDelay);
    SendMessage(handle_, TTM_ACTIVATE, TRUE, 0);
}

ToolTipControl::~ToolTipControl() {
    ForgetTrackedTips(handle_);
}

void ToolTipControl::SetAutomaticDelay(int milliseconds) {
    automaticDelay = milliseconds;
}

void ToolTipControl::AddTool(const GuiWindow& window, const String& text) {
    SendTool(TTM_ADDTOOL, TTF_IDISHWND | TTF_SUBCLASS,
             reinterpret_cast<UINT_PTR>(window.GetHandle()), RECT{}, text.Chars());
}

void ToolTipControl::AddTool(int id, const RECT& ownerRectangle, const String& text) {
    SendTool(TTM_ADDTOOL, TTF_SUBCLASS, static_cast<UINT_PTR>(id), ownerRectangle, text.Chars());
}

void ToolTipControl::RemoveTool(const GuiWindow& window) {
    SendTool(TTM_DELTOOL, TTF_IDISHWND, reinterpret_cast<UINT_PTR>(window.GetHandle()), RECT{},
             nullptr);
}

void ToolTipControl::RemoveTool(int id) {
    SendTool(TTM_DELTOOL, 0, static_cast<UINT_PTR>(id), RECT{}, nullptr);
}

void ToolTipControl::AddTrackingTool(ToolTipCallback* callback) {
    const GuiWindow* const window = callback ? callback->GetToolTipWindow() : nullptr;
    if (!window) return;
    TOOLINFO tool = TrackedTool(window->GetHandle());
    SendMessage(handle_, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    TrackTips(*callback, window->GetHandle(), handle_);
}

void ToolTipControl::SendTool(UINT message, UINT flags, UINT_PTR id, const RECT& rectangle,
                              const WChar* text) {
    TOOLINFO tool{};
    tool.cbSize = sizeof tool;
    tool.uFlags = flags;
    tool.hwnd = owner_ ? owner_->GetHandle() : nullptr;
    tool.uId = id;
    tool.rect = rectangle;
    tool.hinst = GetModuleHandle(nullptr);
    tool.lpszText = const_cast<WChar*>(text);
    SendMessage(handle_, message, 0, reinterpret_cast<LPARAM>(&tool));
}
