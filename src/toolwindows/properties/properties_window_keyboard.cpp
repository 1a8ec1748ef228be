// Keys in the properties window: from field to field, and back to the score.

#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "toolwindows/properties/properties_window.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"

#include <algorithm>
#include <limits>

namespace {

// With the whole text of a field selected.
void FocusWhole(HWND control) {
    // The focus comes first, so that the selection set here is the one that stays.
    SetFocus(control);
    SendMessage(control, EM_SETSEL, 0, -1);
}

} // namespace

void PropertiesWindow::TakeKeyboard() {
    if (!IsVisible() || !GetView()) return;
    const auto isOpen = [](const auto& section) { return section->IsOpen(); };
    // One section must be open from here on, since the result of find_if below is dereferenced
    // without a test. If none is, the first is opened and named to FitToScreen as the one to
    // spare.
    if (std::ranges::none_of(sections_, isOpen)) {
        sections_.front()->SetOpen(true);
        FitToScreen(sections_.front().get());
    }
    // The values come before the focus, because GetNextDlgTabItem passes over controls that are
    // disabled.
    FindValues(std::numeric_limits<int>::max());
    ShowValues(); // fields that can be changed now
    keepsKeyboard_ = true;
    const PropertySection& first = **std::ranges::find_if(sections_, isOpen);
    FocusWhole(GetNextDlgTabItem(GetHandle(), first.GetTitle().GetHandle(), FALSE));
}

// After TakeKeyboard or Tab a change leaves the focus in the window; after a mouse click in it,
// the focus goes back.
void PropertiesWindow::ChangeDone() {
    if (!keepsKeyboard_) ReturnFocus();
}

// True lets the message go on to its control; false means that HandleKey has used the key.
bool PropertiesWindow::FilterMessage(MSG& message) {
    if (!IsVisible() || !IsChild(GetHandle(), message.hwnd)) return true;
    if (message.message == WM_LBUTTONDOWN) keepsKeyboard_ = false;
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    return !isKey || !HandleKey(message);
}

bool PropertiesWindow::HandleKey(const MSG& message) {
    // The control is asked about this very key, so its answer can differ from key to key.
    // DLGC_HASSETSEL in the answer marks a text field for RunShortcut below.
    const LRESULT wishes = SendMessage(message.hwnd, WM_GETDLGCODE, message.wParam,
                                       reinterpret_cast<LPARAM>(&message));
    if (wishes & DLGC_WANTMESSAGE) return false; // a list that is open closes
    PropertySection* const section = FindSectionOfTitle(message.hwnd);
    switch (message.wParam) {
    case VK_TAB:
        keepsKeyboard_ = true;
        FocusWhole(GetNextDlgTabItem(GetHandle(), message.hwnd, GetKeyState(VK_SHIFT) < 0));
        return true;
    case VK_SPACE:
        if (section) SectionPressed(*section);
        return section;
    // Return works a title as Space does. Anywhere else it falls through and leaves the window
    // like Escape, which also applies what was typed.
    case VK_RETURN:
        if (section) return SectionPressed(*section), true;
        [[fallthrough]];
    case VK_ESCAPE:
        keepsKeyboard_ = false;
        ApplyTyped();
        ReturnFocus();
        return true;
    default:
        return RunShortcut(KeyCode::FromKeyMessage(message.wParam, message.lParam),
                           wishes & DLGC_HASSETSEL);
    }
}

PropertySection* PropertiesWindow::FindSectionOfTitle(HWND title) const {
    for (const auto& section : sections_)
        if (section->GetTitle().GetHandle() == title) return section.get();
    return nullptr;
}

// The focus stays: whoever saves while he types goes on typing. Only fields undo and copy by
// themselves.
bool PropertiesWindow::RunShortcut(KeyCode key, bool isInField) {
    ScoreView* const view = GetView();
    // In a field, Ctrl with a letter is left to the field unless IsShortcutWhileTyping accepts it;
    // on a check box it goes to the score.
    const bool isForScore =
        key.IsCtrl() && !isInField && key.GetKey() >= 'A' && key.GetKey() <= 'Z';
    if (!view || !(isForScore || IsShortcutWhileTyping(*view, key))) return false;
    view->DoLater([view, key] { HandleViewKeyDown(*view, key, 1); });
    return true;
}
