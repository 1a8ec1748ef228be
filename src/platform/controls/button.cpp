/*
 * Runs the kinds of the BUTTON class, reading the kind from the style bits whenever it matters, so
 * that a changed style counts at once. Handle turns mouse, key and focus messages into Press,
 * FollowMouse and Release and leaves the owner's requests to HandleRequest. Release may end in
 * Click, which changes the check of the automatic kinds and then tells the parent. isHeld_ says
 * that a press is under way and isPressed_ how the button looks; the two differ while the mouse is
 * dragged off it. Paint picks one of four ways to draw.
 */
#include "platform/controls/button.h"

#include <algorithm>

#include "platform/controls.h"
#include "platform/controls/label_text.h"
#include "platform/controls/window_text.h"
#include "platform/dialogs.h"
#include "platform/gdi.h"
#include "platform/rectangles.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr int kMarkGap = 5; // between a check box and its text
constexpr int kGroupTextLeft = 8;

bool IsRadio(DWORD kind) {
    return kind == BS_RADIOBUTTON || kind == BS_AUTORADIOBUTTON;
}

} // namespace

void Button::Created(const CREATESTRUCT&) {}

DWORD Button::Kind() const {
    return Style() & BS_TYPEMASK;
}

// A check box or radio button with BS_PUSHLIKE looks like a push button but keeps its check.
bool Button::IsPushButton() const {
    return Kind() == BS_PUSHBUTTON || Kind() == BS_DEFPUSHBUTTON || Has(BS_PUSHLIKE);
}

// ChooseAmongGroup finds the radio buttons of a group by the DLGC_RADIOBUTTON bit of this answer.
LRESULT Button::DialogCode() const {
    const DWORD kind = Kind();
    if (kind == BS_GROUPBOX) return DLGC_STATIC;
    if (kind == BS_DEFPUSHBUTTON) return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
    if (kind == BS_PUSHBUTTON) return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
    return DLGC_BUTTON | (IsRadio(kind) ? DLGC_RADIOBUTTON : 0);
}

ControlState Button::State() const {
    return {IsEnabled(), isPressed_, isHot_, HasFocus(), Kind() == BS_DEFPUSHBUTTON};
}

LRESULT Button::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        return DialogCode();
    case WM_NCHITTEST:
        // The mouse goes through a group box to what lies beneath it.
        return Kind() == BS_GROUPBOX ? HTTRANSPARENT : Default(message, wParam, lParam);
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        // The second press of a double click counts like the first, so fast clicking loses no
        // clicks.
        Press(true);
        return 0;
    case WM_MOUSEMOVE:
        FollowMouse(point);
        return 0;
    case WM_MOUSELEAVE:
        isHot_ = false;
        Redraw();
        return 0;
    case WM_LBUTTONUP:
        // Letting go outside the button ends the press without a click.
        if (isHeld_) Release(Contains(Client(), point));
        return 0;
    case WM_KEYDOWN:
        if (wParam != VK_SPACE) return Default(message, wParam, lParam);
        // A key that is held down repeats this message; only the first one presses.
        if (!isHeld_) Press(false);
        return 0;
    case WM_KEYUP:
        if (wParam != VK_SPACE) return Default(message, wParam, lParam);
        if (isHeld_) Release(true);
        return 0;
    case WM_CAPTURECHANGED:
        // Also arrives from the ReleaseCapture in Release, which has cleared isHeld_ by then. If
        // another window takes the capture, the press ends here without a click.
        isHeld_ = false;
        ShowPressed(false);
        return 0;
    case WM_SETFOCUS:
        Redraw();
        NotifyCommand(BN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        // A press does not outlive the focus, and ending it this way is no click.
        if (isHeld_) Release(false);
        Redraw();
        NotifyCommand(BN_KILLFOCUS);
        return 0;
    case WM_SETTEXT:
        Default(message, wParam, lParam);
        Redraw();
        return TRUE;
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of it.
LRESULT Button::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case BM_GETCHECK:
        return check_;
    case BM_SETCHECK:
        SetCheck(wParam);
        return 0;
    case BM_GETSTATE:
        // A checked button that has the focus and is not pressed answers 1 | 8 = 9.
        return check_ | (isPressed_ ? BST_PUSHED : 0) | (HasFocus() ? BST_FOCUS : 0);
    case BM_SETSTATE:
        ShowPressed(wParam != 0);
        return 0;
    case BM_SETSTYLE:
        // Only the four bits of the kind are replaced; alignment, BS_PUSHLIKE and the rest stay.
        SetWindowLong(Window(), GWL_STYLE,
                      static_cast<LONG_PTR>((Style() & ~BS_TYPEMASK) | (wParam & BS_TYPEMASK)));
        if (lParam) Redraw();
        return 0;
    case BM_CLICK:
        // Takes the same way as the space key, so neither focus nor capture moves.
        Press(false);
        Release(true);
        return 0;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

// ---- Being pressed

void Button::Press(bool byMouse) {
    if (byMouse) {
        SetFocus(Window());
        SetCapture(Window());
    }
    isHeld_ = true;
    ShowPressed(true);
}

void Button::FollowMouse(POINT point) {
    // While it is held, the button looks pressed only with the mouse over it, and dragging back
    // presses it again.
    if (isHeld_) return ShowPressed(Contains(Client(), point));
    if (isHot_) return;
    isHot_ = true;
    // One request brings one WM_MOUSELEAVE, so each entry needs a new one; isHot_ keeps further
    // moves from asking again.
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, Window(), 0};
    TrackMouseEvent(&track);
    Redraw();
}

void Button::Release(bool isClick) {
    isHeld_ = false;
    if (GetCapture() == Window()) ReleaseCapture();
    ShowPressed(false);
    // The click comes last, since the parent may do anything in answer, such as open a dialog;
    // capture and pressed look are gone by then.
    if (isClick) Click();
}

void Button::Click() {
    // Kinds that are not automatic keep their check here, as changing it is up to the parent. The
    // automatic ones change before BN_CLICKED, so that a parent who asks then gets the new state.
    switch (Kind()) {
    case BS_AUTOCHECKBOX:
        SetCheck(check_ == BST_CHECKED ? BST_UNCHECKED : BST_CHECKED);
        break;
    case BS_AUTO3STATE:
        // Goes round from unchecked to checked to indeterminate: 0, 1, 2 and 0 again.
        SetCheck(static_cast<WPARAM>((check_ + 1) % 3));
        break;
    case BS_AUTORADIOBUTTON:
        ChooseAmongGroup();
        break;
    }
    NotifyCommand(BN_CLICKED);
}

void Button::ShowPressed(bool isPressed) {
    if (isPressed == isPressed_) return;
    isPressed_ = isPressed;
    Redraw();
}

void Button::SetCheck(WPARAM state) {
    const int highest =
        Kind() == BS_3STATE || Kind() == BS_AUTO3STATE ? BST_INDETERMINATE : BST_CHECKED;
    // A state the kind does not have is lowered: 2 becomes 1 for a plain check box.
    const int wanted = std::min(static_cast<int>(state), highest);
    // Of a group of radio buttons the tab key reaches the chosen one.
    if (IsRadio(Kind())) {
        const DWORD style = wanted ? Style() | WS_TABSTOP : Style() & ~WS_TABSTOP;
        // Done before the return below, so that the tab stop is right even when the check stays
        // the same.
        SetWindowLong(Window(), GWL_STYLE, static_cast<LONG_PTR>(style));
    }
    if (wanted == check_) return;
    check_ = wanted;
    Redraw();
}

void Button::ChooseAmongGroup() {
    HWND other = Window();
    // Walks round the group until it is back at this button or finds no other. Members that are
    // not radio buttons are passed over.
    while ((other = GetNextDlgGroupItem(Parent(), other, FALSE)) && other != Window())
        if (SendMessage(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
            SendMessage(other, BM_SETCHECK, BST_UNCHECKED, 0);
    SetCheck(BST_CHECKED);
}

// ---- Painting

void Button::Paint(HDC dc, const RECT& client) {
    if (Kind() == BS_OWNERDRAW) return PaintByOwner(dc, client, ODA_DRAWENTIRE);
    if (Kind() == BS_GROUPBOX) return PaintGroupBox(dc, client);
    IsPushButton() ? PaintPushButton(dc, client) : PaintMarkButton(dc, client);
}

void Button::PaintByOwner(HDC dc, const RECT& client, UINT action) {
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_BUTTON;
    item.CtlID = static_cast<UINT>(Id());
    item.itemAction = action;
    item.itemState = (isPressed_ ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0) |
                     (IsEnabled() ? 0 : ODS_DISABLED) | (check_ ? ODS_CHECKED : 0);
    item.hwndItem = Window();
    item.hDC = dc;
    item.rcItem = client;
    // Comes before WM_DRAWITEM, so that the parent draws with the dc already prepared.
    AskColours(WM_CTLCOLORBTN, dc);
    SendMessage(Parent(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

void Button::PaintPushButton(HDC dc, const RECT& client) {
    PrepareCorners(WM_CTLCOLORBTN, dc, client);
    ControlState state = State();
    // Changes only this copy: a checked button that looks like a push button stays down, while
    // isPressed_ keeps telling of the press alone.
    state.isPressed |= Has(BS_PUSHLIKE) && check_ != BST_UNCHECKED;
    DrawButtonFace(dc, client, state);

    constexpr int kPadding = 4;
    const int room = client.right - client.left - 2 * kPadding;
    LabelText::Shape shape;
    shape.align = TextAlign::Centre;
    shape.wraps = Has(BS_MULTILINE);
    const LabelText label(TextOf(Window()), Font(), room, shape);
    // Centres the text from top to bottom: 13 pixels of text in a height of 23 start 5 down.
    const int top = client.top + (client.bottom - client.top - label.Size().cy) / 2;
    SetTextColor(dc, TextColour(state.isEnabled));
    label.Draw(dc, client.left + kPadding, top);
}

void Button::PaintMarkButton(HDC dc, const RECT& client) {
    FillBackground(WM_CTLCOLORSTATIC, dc, client);
    const ControlState state = State();
    const int left = client.left + kMarkSize + kMarkGap;
    LabelText::Shape shape;
    shape.wraps = Has(BS_MULTILINE);
    const LabelText label(TextOf(Window()), Font(), client.right - left, shape);
    const SIZE size = label.Size();
    // Mark and text are both centred on this line, so they stay level when the text is higher than
    // the mark.
    const int middle = (client.top + client.bottom) / 2;
    const POINT corner{client.left, middle - kMarkSize / 2};
    if (IsRadio(Kind()))
        DrawRadioMark(dc, corner, check_ != BST_UNCHECKED, state);
    else
        DrawCheckMark(dc, corner, static_cast<Mark>(check_), state);

    const int top = middle - size.cy / 2;
    // An enabled button draws with the text colour that the dc already has.
    if (!state.isEnabled) SetTextColor(dc, TextColour(false));
    label.Draw(dc, left, top);
    if (!state.isFocused || size.cx == 0) return;
    // Two pixels wider than the text on both sides and one higher above and below, but not beyond
    // the client area, except that the left edge is not held back.
    const RECT around{left - 2, std::max(top - 1, client.top),
                      std::min(left + size.cx + 2, client.right),
                      std::min(top + size.cy + 1, client.bottom)};
    DrawFocusRect(dc, &around);
}

void Button::PaintGroupBox(HDC dc, const RECT& client) {
    const LabelText label(TextOf(Window()), Font(), client.right - 2 * kGroupTextLeft);
    const SIZE size = label.Size();
    RECT frame = client;
    // The frame's top edge runs through the middle of the text: 8 pixels down for a height of 16.
    frame.top += size.cy / 2;
    // Only the frame and the text are painted: what is inside belongs to other controls.
    DrawGroupFrame(dc, frame);
    if (size.cx == 0) return;
    // Clears a gap in the frame, which must be drawn by now, with 3 pixels to spare on both sides.
    // A text 40 wide gets a gap from 5 to 51.
    const RECT behindText{kGroupTextLeft - 3, client.top, kGroupTextLeft + size.cx + 3,
                          client.top + size.cy};
    FillBackground(WM_CTLCOLORSTATIC, dc, behindText);
    if (!IsEnabled()) SetTextColor(dc, TextColour(false));
    label.Draw(dc, kGroupTextLeft, client.top);
}

} // namespace platform
