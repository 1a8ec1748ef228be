#include "gui/gui_control_window.h"

#include "graphics/gui_font.h"
#include "gui/managed_window.h"
#include "gui/tips/tool_tip_control.h"
#include "platform/dialogs.h"
#include "platform/window.h"

GuiControlWindow::GuiControlWindow(EventWindow* dialog, int id, TextInput textInput)
    : GuiControlWindow(dialog, id, NoWindowYet(), textInput) {
    if (const HWND control = dialog ? dialog->GetControl(id) : nullptr) AttachControl(control);
}

GuiControlWindow::GuiControlWindow(EventWindow* parent, int id, NoWindowYet, TextInput textInput)
    : dialog_(parent), id_(id), textInput_(textInput) {}

GuiControlWindow::~GuiControlWindow() {
    toolTip_.reset();
    if (FindWindowObject(handle_) == this) SetWindowLong(handle_, GWL_USERDATA, 0);
}

bool GuiControlWindow::CreateControl(const WChar* className, const String& text, DWORD style, int x,
                                     int y, int width, int height, DWORD exStyle) {
    if (!Create(className, text, style, x, y, width, height, dialog_,
                reinterpret_cast<HMENU>(static_cast<intptr_t>(id_)), exStyle))
        return false;
    AttachControl(handle_);
    return true;
}

void GuiControlWindow::AttachControl(HWND control) {
    // Lists that the program draws ask for the height of a row: the dialog knows it.
    SendMessage(control, WM_SETFONT, SendMessage(GetParent(control), WM_GETFONT, 0, 0), TRUE);
    BindWindow(control);
}

void GuiControlWindow::GetEditSelection(int& start, int& end) const {
    start = end = -1;
}

String GuiControlWindow::TextAfterKey(int key, int repeat) const {
    const String text = GetText();
    int start, end;
    GetEditSelection(start, end);
    if (start < 0 || end < 0) return text;
    const String before = text.First(start);
    const String after = text.Mid(static_cast<unsigned>(end));
    if (key == VK_BACK) {
        const int erased = start < end ? repeat - 1 : repeat; // the first press takes the selection
        return before.First(start - erased) + after;
    }
    const bool isVisible = key > u' ' && key != 0x7F;
    return isVisible ? before + String(static_cast<WChar>(key), repeat) + after : text;
}

void GuiControlWindow::SetControlId(int id) {
    id_ = id;
    SetWindowLong(handle_, GWL_ID, id);
}

void GuiControlWindow::SetParentWindow(const GuiWindow* parent) {
    SetParent(handle_, parent ? parent->GetHandle() : nullptr);
}

void GuiControlWindow::SetFont(const GuiFont& font) {
    SendMessage(handle_, WM_SETFONT, reinterpret_cast<WPARAM>(font.GetHFONT(1)), TRUE);
}

HFONT GuiControlWindow::GetFont() const {
    return reinterpret_cast<HFONT>(SendMessage(handle_, WM_GETFONT, 0, 0));
}

void GuiControlWindow::SetToolTip(bool isTracking) {
    if (toolTip_)
        toolTip_->RemoveTool(*this);
    else
        toolTip_ = std::make_unique<ToolTipControl>(dialog_, id_);
    if (isTracking)
        toolTip_->AddTrackingTool(this);
    else
        toolTip_->AddTool(*this, GetText());
}

void GuiControlWindow::RemoveToolTip() {
    toolTip_.reset();
}

ManagedWindow* GuiControlWindow::GetManagedWindow() {
    return dialog_ ? dialog_->GetManagedWindow() : nullptr;
}

String GuiControlWindow::GetToolTipText(POINT) {
    return String();
}
