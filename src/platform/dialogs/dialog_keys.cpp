// The keyboard of dialogs: Tab and arrows, mnemonics, Enter and Escape.

#include <algorithm>
#include <string_view>
#include <vector>

#include "core/maths.h"
#include "platform/controls.h"
#include "platform/controls/window_text.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

using namespace platform;

namespace {

bool HasStyle(HWND window, DWORD style) {
    return static_cast<DWORD>(GetWindowLong(window, GWL_STYLE)) & style;
}

bool IsUsable(HWND control) {
    return HasStyle(control, WS_VISIBLE) && !HasStyle(control, WS_DISABLED);
}

LRESULT CodeOf(HWND control) {
    return SendMessage(control, WM_GETDLGCODE, 0, 0);
}

// The controls in their order; those of pages and panels stand where the page stands.
void Collect(HWND parent, std::vector<HWND>& controls) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const bool isPage = GetWindowLong(child, GWL_EXSTYLE) & WS_EX_CONTROLPARENT;
        if (!isPage)
            controls.push_back(child);
        else if (IsUsable(child))
            Collect(child, controls);
    }
}

std::vector<HWND> ControlsOf(HWND dialog) {
    std::vector<HWND> controls;
    Collect(dialog, controls);
    return controls;
}

// Where a window, or the control that it is a part of, stands among them; -1 for none.
int IndexOf(const std::vector<HWND>& controls, HWND window) {
    for (; window; window = HasStyle(window, WS_CHILD) ? GetParent(window) : nullptr) {
        const auto found = std::ranges::find(controls, window);
        if (found != controls.end()) return static_cast<int>(found - controls.begin());
    }
    return -1;
}

// The next one in the circle that the test accepts; null when there is none.
template <typename Accepts>
HWND Next(const std::vector<HWND>& controls, int from, bool backwards, Accepts accepts) {
    const int count = static_cast<int>(controls.size());
    if (from < 0 && backwards) from = 0;
    for (int i = 1; i <= count; ++i) {
        const int index = Modulo(from + (backwards ? -i : i), count);
        if (accepts(controls[static_cast<size_t>(index)]))
            return controls[static_cast<size_t>(index)];
    }
    return nullptr;
}

// A group reaches from a control with WS_GROUP to the next one.
std::vector<HWND> GroupOf(HWND control) {
    std::vector<HWND> group;
    bool isHere = false;
    HWND child = control ? GetWindow(control, GW_HWNDFIRST) : nullptr;
    for (; child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (HasStyle(child, WS_GROUP)) {
            if (isHere) break;
            group.clear();
        }
        group.push_back(child);
        isHere |= child == control;
    }
    return group;
}

bool IsList(HWND control) {
    WCHAR name[32];
    const std::u16string_view kind(name, GetClassName(control, name, std::size(name)));
    return kind == u"LISTBOX" || kind == u"SysListView32";
}

// Who gets the keyboard of a control that was switched off. Another press of the same key must do
// no harm there: two buttons that are a group of their own, such as Up and Down, have it by turns,
// others leave it to the list before them.
HWND FindHeir(HWND dialog, HWND control) {
    const std::vector<HWND> group = GroupOf(control);
    const auto isButton = [](HWND each) { return (CodeOf(each) & DLGC_BUTTON) != 0; };
    if (group.size() == 2 && std::ranges::all_of(group, isButton)) {
        const HWND other = group[control == group[0] ? 1 : 0];
        if (IsUsable(other)) return other;
    }
    const std::vector<HWND> controls = ControlsOf(dialog);
    const HWND list = Next(controls, IndexOf(controls, control), true,
                           [](HWND each) { return IsList(each) && IsUsable(each); });
    return list ? list : GetNextDlgTabItem(dialog, control, FALSE);
}

void SetDefaultLook(HWND button, bool isDefault) {
    const LRESULT code = CodeOf(button);
    if (!(code & (isDefault ? DLGC_UNDEFPUSHBUTTON : DLGC_DEFPUSHBUTTON))) return;
    SendMessage(button, BM_SETSTYLE, isDefault ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON, TRUE);
}

// A push button with the focus is the default button; else the one that the dialog named.
void ShowDefaultButton(HWND dialog, HWND oldFocus, HWND newFocus) {
    const LRESULT named = SendMessage(dialog, DM_GETDEFID, 0, 0);
    HWND button = HIWORD(static_cast<uintptr_t>(named)) == DC_HASDEFID
                      ? GetDlgItem(dialog, LOWORD(static_cast<uintptr_t>(named)))
                      : nullptr;
    const bool isButton = CodeOf(newFocus) & (DLGC_UNDEFPUSHBUTTON | DLGC_DEFPUSHBUTTON);
    if (oldFocus && oldFocus != newFocus && (isButton || oldFocus != button))
        SetDefaultLook(oldFocus, false);
    if (isButton && button != newFocus && button) SetDefaultLook(button, false);
    SetDefaultLook(isButton ? newFocus : button, true);
}

void Press(HWND dialog, int id) {
    HWND button = GetDlgItem(dialog, id);
    if (button && !IsWindowEnabled(button)) return;
    SendMessage(dialog, WM_COMMAND, MAKELONG(static_cast<WORD>(id), BN_CLICKED),
                reinterpret_cast<LPARAM>(button));
}

void PressDefault(HWND dialog, HWND focus) {
    if (CodeOf(focus) & DLGC_DEFPUSHBUTTON) return Press(GetParent(focus), GetDlgCtrlID(focus));
    const LRESULT named = SendMessage(dialog, DM_GETDEFID, 0, 0);
    const bool isNamed = HIWORD(static_cast<uintptr_t>(named)) == DC_HASDEFID;
    Press(dialog, isNamed ? LOWORD(static_cast<uintptr_t>(named)) : IDOK);
}

void MoveInGroup(HWND dialog, HWND focus, bool backwards) {
    // Fields may stand between radio buttons, and labels take no keys.
    const bool isRadioButton = CodeOf(focus) & DLGC_RADIOBUTTON;
    const auto isPassed = [&](HWND control) {
        const LRESULT code = CodeOf(control);
        return isRadioButton ? !(code & DLGC_RADIOBUTTON) : (code & DLGC_STATIC) != 0;
    };
    HWND next = GetNextDlgGroupItem(dialog, focus, backwards);
    while (next && next != focus && isPassed(next))
        next = GetNextDlgGroupItem(dialog, next, backwards);
    if (!next || next == focus) return;
    FocusControl(next);
    if (CodeOf(next) & DLGC_RADIOBUTTON) SendMessage(next, BM_CLICK, 0, 0);
}

// Answers whether the key was the dialog's own.
bool HandleKey(HWND dialog, MSG& message) {
    HWND focus = message.hwnd;
    const LRESULT code =
        SendMessage(focus, WM_GETDLGCODE, message.wParam, reinterpret_cast<LPARAM>(&message));
    if (code & DLGC_WANTMESSAGE) return false;
    switch (message.wParam) {
    case VK_TAB:
        if (code & DLGC_WANTTAB || GetKeyState(VK_CONTROL) < 0) return false;
        FocusControl(GetNextDlgTabItem(dialog, focus, GetKeyState(VK_SHIFT) < 0));
        return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (code & DLGC_WANTARROWS) return false;
        MoveInGroup(dialog, focus, message.wParam == VK_LEFT || message.wParam == VK_UP);
        return true;
    case VK_RETURN:
        PressDefault(dialog, focus);
        return true;
    case VK_ESCAPE:
        Press(dialog, IDCANCEL);
        return true;
    default:
        return false;
    }
}

bool HandleMnemonic(HWND dialog, const MSG& message) {
    const bool isPlain = message.message == WM_CHAR;
    if (isPlain && CodeOf(message.hwnd) & (DLGC_WANTCHARS | DLGC_WANTMESSAGE)) return false;
    const WCHAR key = LowerCase(static_cast<WCHAR>(message.wParam));
    if (key <= u' ') return false;
    const std::vector<HWND> controls = ControlsOf(dialog);
    const auto hasKey = [&](HWND control) {
        const bool hasLabel = CodeOf(control) & (DLGC_BUTTON | DLGC_STATIC);
        return hasLabel && IsUsable(control) && Label(TextOf(control)).Key() == key;
    };
    HWND found = Next(controls, IndexOf(controls, message.hwnd), false, hasKey);
    if (!found) return false;
    const LRESULT code = CodeOf(found);
    if (code & DLGC_STATIC) { // a label stands before the field that it names
        FocusControl(GetNextDlgTabItem(dialog, found, FALSE));
        return true;
    }
    FocusControl(found);
    // A key that several have only leads from one to the next.
    if (std::ranges::count_if(controls, hasKey) == 1) SendMessage(found, BM_CLICK, 0, 0);
    return true;
}

} // namespace

void platform::FocusControl(HWND control) {
    if (!control) return;
    SetFocus(control);
    if (CodeOf(control) & DLGC_HASSETSEL) SendMessage(control, EM_SETSEL, 0, -1);
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    const std::vector<HWND> controls = ControlsOf(dialog);
    return Next(controls, IndexOf(controls, control), previous,
                [](HWND each) { return HasStyle(each, WS_TABSTOP) && IsUsable(each); });
}

HWND GetNextDlgGroupItem(HWND, HWND control, BOOL previous) {
    const std::vector<HWND> group = GroupOf(control);
    return Next(group, IndexOf(group, control), previous, IsUsable);
}

BOOL IsDialogMessage(HWND dialog, MSG* message) {
    if (!dialog || (message->hwnd != dialog && !IsChild(dialog, message->hwnd))) return FALSE;
    HWND oldFocus = GetFocus();
    const UINT kind = message->message;
    const bool isDone =
        (kind == WM_KEYDOWN && HandleKey(dialog, *message)) ||
        ((kind == WM_CHAR || kind == WM_SYSCHAR) && HandleMnemonic(dialog, *message));
    if (!isDone) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    // A button that can't be used again at once, as the one that deletes the last entry, would take
    // the keyboard along.
    const bool isLost = !GetFocus() && GetActiveWindow() == dialog && IsChild(dialog, oldFocus);
    if (isLost) {
        const bool canGoBack = IsWindowEnabled(oldFocus) && IsWindowVisible(oldFocus);
        FocusControl(canGoBack ? oldFocus : FindHeir(dialog, oldFocus));
    }
    HWND newFocus = GetFocus();
    if (newFocus != oldFocus && IsWindow(dialog) && IsChild(dialog, newFocus))
        ShowDefaultButton(dialog, IsWindow(oldFocus) ? oldFocus : nullptr, newFocus);
    return TRUE;
}
