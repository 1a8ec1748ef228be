// How messages become calls of an EventWindow's handlers.

#include "graphics/graphic_surface.h"
#include "gui/application/gui_application.h"
#include "gui/event_window.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_owner.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/dialogs.h"
#include "platform/menus.h"
#include "platform/sideways_wheel.h"
#include "platform/time.h"
#include "platform/window.h"

#include <utility>

namespace {

struct Message {
    HWND window;
    UINT id;
    WPARAM wParam;
    LPARAM lParam;
    bool& callDefault;

    int X() const { return GET_X_LPARAM(lParam); }
    int Y() const { return GET_Y_LPARAM(lParam); }
    template <class Record>
    Record& Parameter() const {
        return *reinterpret_cast<Record*>(lParam);
    }
};

constexpr int kHelpButton = 9;
constexpr int kUnsetItemSize = 20;

// How long the second button may come after the first when both are pressed together.
constexpr DWORD kBothButtonsTime = 50;

int ButtonOf(UINT message) {
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
        return kLeftButton;
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP:
    case WM_RBUTTONDBLCLK:
        return kRightButton;
    }
    return kMiddleButton;
}

bool WaitForPress(HWND window, UINT press) {
    const DWORD start = timeGetTime();
    MSG message;
    do {
        if (PeekMessage(&message, window, press, press, PM_REMOVE)) return true;
        Sleep(1);
    } while (timeGetTime() - start < kBothButtonsTime);
    return false;
}

int PressedButton(HWND window, UINT message) {
    if (message == WM_MBUTTONDOWN) return kMiddleButton;
    const UINT other = message == WM_LBUTTONDOWN ? WM_RBUTTONDOWN : WM_LBUTTONDOWN;
    return WaitForPress(window, other) ? kMiddleButton : ButtonOf(message);
}

bool IsFocusNotification(int code) {
    constexpr int kButtonGotFocus = 6, kButtonLostFocus = 7;
    constexpr int kFieldGotFocus = 0x100, kFieldLostFocus = 0x200;
    return code == kButtonGotFocus || code == kButtonLostFocus || code == kFieldGotFocus ||
           code == kFieldLostFocus;
}

void AskForHelp(HWND window) {
    HWND top = window;
    while (GetWindowLong(top, GWL_STYLE) & WS_CHILD)
        top = GetParent(top);
    HELPINFO help{};
    help.cbSize = sizeof help;
    help.iContextType = HELPINFO_WINDOW;
    help.iCtrlId = kHelpButton;
    help.hItemHandle = GetDlgItem(window, kHelpButton);
    help.dwContextId = GetWindowContextHelpId(window);
    GetCursorPos(&help.MousePos);
    SendMessage(top, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
}

constexpr std::pair<UINT, ScrollCode> kScrollCodes[] = {
    {SB_LINEUP, ScrollCode::LineUp},
    {SB_LINEDOWN, ScrollCode::LineDown},
    {SB_PAGEUP, ScrollCode::PageUp},
    {SB_PAGEDOWN, ScrollCode::PageDown},
    {SB_THUMBPOSITION, ScrollCode::ThumbPosition},
    {SB_THUMBTRACK, ScrollCode::ThumbTrack},
    {SB_ENDSCROLL, ScrollCode::EndScroll},
};

bool ToScrollCode(UINT platformCode, ScrollCode& code) {
    for (const auto& [known, meaning] : kScrollCodes) {
        if (known != platformCode) continue;
        code = meaning;
        return true;
    }
    return false;
}

// The message holds only the low half of a thumb's position.
int ThumbPosition(HWND window, int bar, WPARAM wParam) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_TRACKPOS;
    return GetScrollInfo(window, bar, &info) && LOWORD(info.nTrackPos) == HIWORD(wParam)
               ? info.nTrackPos
               : HIWORD(wParam);
}

GuiMenu* MenuOf(const EventWindow& window) {
    GuiMenu* const popup = GuiMenu::GetCurrentPopup();
    return popup ? popup : window.GetMenu();
}

void LimitSize(EventWindow& object, MINMAXINFO& limits) {
    int minWidth = limits.ptMinTrackSize.x, minHeight = limits.ptMinTrackSize.y;
    int maxWidth = limits.ptMaxTrackSize.x, maxHeight = limits.ptMaxTrackSize.y;
    object.OnGetMinMaxInfo(minWidth, maxWidth, minHeight, maxHeight);
    limits.ptMinTrackSize = {minWidth, minHeight};
    limits.ptMaxTrackSize = {maxWidth, maxHeight};
}

void ChangePosition(EventWindow& object, const Message& message) {
    auto& position = message.Parameter<WINDOWPOS>();
    if (position.flags & SWP_NOSIZE) return;
    RECT place{position.x, position.y, position.x + position.cx, position.y + position.cy};
    if (!object.OnWindowPosChanging(place)) return;
    position.x = place.left;
    position.y = place.top;
    position.cx = place.right - place.left;
    position.cy = place.bottom - place.top;
    message.callDefault = false;
}

void Paint(EventWindow& object, const Message& message) {
    WindowPaintSurface surface(message.window);
    message.callDefault = false;
    object.OnPaint(surface);
}

void HandleKey(EventWindow& object, const Message& message) {
    if (const GuiWindow* const target = object.GetKeyTarget()) {
        SendMessage(target->GetHandle(), message.id, message.wParam, message.lParam);
        if (message.id == WM_SYSKEYDOWN) message.callDefault = false;
        return;
    }
    const KeyCode key = KeyCode::FromKeyMessage(message.wParam, message.lParam);
    const bool isPress = message.id == WM_KEYDOWN || message.id == WM_SYSKEYDOWN;
    message.callDefault = isPress
                              ? object.OnKeyDown(key, LOWORD(static_cast<UINT_PTR>(message.lParam)))
                              : object.OnKeyUp(key);
}

void RunCommand(EventWindow& object, const Message& message) {
    const int id = LOWORD(message.wParam);
    const int code = HIWORD(message.wParam);
    const auto control = reinterpret_cast<HWND>(message.lParam);
    GuiMenu* const menu = object.GetMenu();
    if (menu && !control) { // chosen from a menu or by its shortcut
        // A dialog may have opened since: it works on what was there then.
        const bool isRefused = !IsWindowEnabled(message.window);
        if (isRefused || (menu->GetOwner() && menu->GetOwner()->MenuCommand(menu, id)))
            message.callDefault = false;
        return;
    }
    if (id == kHelpButton) return AskForHelp(message.window);
    EventWindow* const sender = FindWindowObject(control);
    if (sender && !sender->OnParentCommand(code)) {
        message.callDefault = false;
        return;
    }
    if (IsFocusNotification(code)) return;
    if (object.OnCommand(id, code, control)) message.callDefault = false;
}

void Scroll(EventWindow& object, const Message& message) {
    ScrollCode code;
    if (!ToScrollCode(LOWORD(message.wParam), code)) return;
    const bool isHorizontal = message.id == WM_HSCROLL;
    const auto bar = reinterpret_cast<HWND>(message.lParam);
    int position = HIWORD(message.wParam);
    if (code == ScrollCode::ThumbPosition || code == ScrollCode::ThumbTrack)
        position = ThumbPosition(bar ? bar : message.window,
                                 bar ? SB_CTL : (isHorizontal ? SB_HORZ : SB_VERT), message.wParam);
    EventWindow* const sender = FindWindowObject(bar);
    if (sender) sender->OnParentScroll(code, position);
    object.OnScroll(isHorizontal, code, position, sender);
}

void InitPopup(EventWindow& object, const Message& message) {
    GuiMenu* const menu = MenuOf(object);
    if (menu && menu->GetOwner() &&
        menu->GetOwner()->InitMenuPopup(menu, reinterpret_cast<HMENU>(message.wParam)))
        message.callDefault = false;
}

// A control without an object of its own leaves the item to its window.
EventWindow& OwnerOfItem(EventWindow& object, const Message& message) {
    EventWindow* const control =
        FindWindowObject(GetDlgItem(message.window, static_cast<int>(message.wParam)));
    return control ? *control : object;
}

LRESULT MeasureItem(EventWindow& object, const Message& message) {
    auto& item = message.Parameter<MEASUREITEMSTRUCT>();
    if (message.wParam) return OwnerOfItem(object, message).MeasureItem(item), 0;
    GuiMenu* const menu = MenuOf(object);
    return menu ? menu->OnMeasureItem(item) : 0;
}

LRESULT DrawItem(EventWindow& object, const Message& message) {
    const auto& item = message.Parameter<const DRAWITEMSTRUCT>();
    if (message.wParam) return OwnerOfItem(object, message).DrawItem(item), 0;
    GuiMenu* const menu = MenuOf(object);
    return menu ? menu->OnDrawItem(item) : 0;
}

LRESULT Notify(const Message& message) {
    auto& notification = message.Parameter<NMHDR>();
    EventWindow* const sender = FindWindowObject(notification.hwndFrom);
    return sender ? sender->OnNotify(static_cast<int>(message.wParam), &notification) : 0;
}

LRESULT HitTest(EventWindow& object, const Message& message) {
    const POINT at = object.ScreenToClientPoint({message.X(), message.Y()});
    const int hit = object.OnHitTest(at.x, at.y);
    if (hit) message.callDefault = false;
    return hit;
}

// All windows are asked; those that belong to another one leave the answer to it.
LRESULT AskToEndSession(const EventWindow& object, const Message& message) {
    if (GetWindow(object.GetHandle(), GW_OWNER)) return TRUE;
    GuiApplication* const application = GetApplication();
    message.callDefault = !application || application->MayEndSession();
    return message.callDefault;
}

// Sideways is what Shift makes of the wheel.
void TurnWheel(EventWindow& object, const Message& message) {
    const bool isSideways = message.id == WM_MOUSEHWHEEL;
    const int amount = static_cast<int16_t>(HIWORD(message.wParam)) * 100 / WHEEL_DELTA;
    const WPARAM flags = LOWORD(message.wParam) | (isSideways ? MK_SHIFT : 0);
    if (object.OnMouseWheel(KeyCode::ModifiersOfMouse(flags), isSideways ? -amount : amount,
                            message.X(), message.Y()))
        message.callDefault = false;
}

LRESULT RunMediaKey(EventWindow& object, const Message& message) {
    if (!object.OnAppCommand(GET_APPCOMMAND_LPARAM(message.lParam))) return 0;
    message.callDefault = false;
    return 1;
}

} // namespace

void EventWindow::MeasureItem(MEASUREITEMSTRUCT& item) {
    int width = kUnsetItemSize, height = kUnsetItemSize;
    OnMeasureItem(static_cast<int>(item.CtlID), width, height);
    item.itemWidth = static_cast<UINT>(width);
    item.itemHeight = static_cast<UINT>(height);
}

void EventWindow::DrawItem(const DRAWITEMSTRUCT& item) {
    GraphicSurface surface(item.hDC, true);
    OnDrawItem(static_cast<int>(item.itemID), surface, item.rcItem, item.itemState, item.itemData);
}

void EventWindow::HandleSize(WPARAM kind, int width, int height) {
    if (kind == SIZE_MINIMIZED) {
        isMinimized_ = true;
        OnMinimize();
        return;
    }
    if (std::exchange(isMinimized_, false)) OnRestore();
    OnSize(width, height);
}

LRESULT EventWindow::HandleMessage(HWND window, UINT id, WPARAM wParam, LPARAM lParam,
                                   bool& callDefault) {
    const Message message{window, id, wParam, lParam, callDefault};
    const int x = message.X(), y = message.Y();
    switch (id) {
    case WM_SIZE:
        return HandleSize(wParam, x, y), 0;
    case WM_GETMINMAXINFO:
        return LimitSize(*this, message.Parameter<MINMAXINFO>()), 0;
    case WM_WINDOWPOSCHANGING:
        return ChangePosition(*this, message), 0;
    case WM_EXITSIZEMOVE:
        return OnExitSizeMove(), 0;
    case WM_PAINT:
        return Paint(*this, message), 0;
    case WM_CLOSE:
        callDefault = OnClose();
        return 0;
    case WM_QUERYENDSESSION:
        return AskToEndSession(*this, message);

    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP:
        return HandleKey(*this, message), 0;
    case WM_APPCOMMAND:
        return RunMediaKey(*this, message);

    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
        OnMouseDown(PressedButton(window, id), KeyCode::ModifiersOfMouse(wParam), x, y);
        return 0;
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
    case WM_MBUTTONUP:
        return OnMouseUp(ButtonOf(id), KeyCode::ModifiersOfMouse(wParam), x, y), 0;
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDBLCLK:
    case WM_MBUTTONDBLCLK:
        return OnMouseDoubleClick(ButtonOf(id), KeyCode::ModifiersOfMouse(wParam), x, y), 0;
    case WM_MOUSEMOVE:
        return OnMouseMove(1, KeyCode::ModifiersOfMouse(wParam), x, y), 0;
    case WM_MOUSELEAVE:
        return OnMouseLeave(), 0;
    case WM_MOUSEWHEEL:
    case WM_MOUSEHWHEEL:
        return TurnWheel(*this, message), 0;
    case WM_CONTEXTMENU:
        return OnContextMenu(x, y), 0;
    case WM_NCHITTEST:
        return HitTest(*this, message);
    case WM_SETCURSOR:
        if (LOWORD(static_cast<UINT_PTR>(lParam)) == HTCLIENT && OnSetCursor()) callDefault = false;
        return 0;

    case WM_COMMAND:
        return RunCommand(*this, message), 0;
    case WM_NOTIFY:
        return Notify(message);
    case WM_HSCROLL:
    case WM_VSCROLL:
        return Scroll(*this, message), 0;
    case WM_MEASUREITEM:
        return ::MeasureItem(*this, message);
    case WM_DRAWITEM:
        return ::DrawItem(*this, message);
    case WM_INITMENUPOPUP:
        return InitPopup(*this, message), 0;
    case WM_ENTERMENULOOP:
        return OnEnterMenuLoop(), 0;
    case WM_EXITMENULOOP:
        return OnExitMenuLoop(), 0;
    }
    return 0;
}
