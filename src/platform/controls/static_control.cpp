/*
 * Shows a text, an icon, a bitmap or an etched frame, or lets the parent draw, as the kind in the
 * window's style decides. Created loads a picture that the template names, and later ones come by
 * message; both ways end in SetImage, which stores the handle, fits the window to it and redraws.
 * Paint then picks the drawing method by kind. Texts are not kept here but read from the window at
 * each paint.
 */
#include "platform/controls/static_control.h"

#include "platform/base.h"
#include "platform/controls.h"
#include "platform/controls/label_text.h"
#include "platform/controls/look.h"
#include "platform/controls/picture.h"
#include "platform/controls/window_text.h"
#include "platform/gdi.h"
#include "platform/window.h"

namespace platform {

namespace {

struct TextShape {
    DWORD kind;
    TextAlign align;
    bool wraps;
};

// Kinds that are not listed keep the defaults of LabelText::Shape.
constexpr TextShape kTextShapes[] = {
    {SS_LEFT, TextAlign::Left, true},
    {SS_CENTER, TextAlign::Centre, true},
    {SS_RIGHT, TextAlign::Right, true},
    {SS_SIMPLE, TextAlign::Left, false},
    {SS_LEFTNOWORDWRAP, TextAlign::Left, false},
};

} // namespace

StaticControl::~StaticControl() {
    // Only the bitmap loaded here is deleted. A handle that came by message stays with its sender,
    // and for a control that loaded nothing the call gets null and does nothing.
    DeleteObject(loaded_);
}

// A template names an icon or picture in place of a text: "#" and its number.
void StaticControl::Created(const CREATESTRUCT& creation) {
    const WCHAR* name = creation.lpszName;
    if (!name || name[0] != u'#') return;
    if (Kind() == SS_ICON) {
        // The "#" is skipped. Numbers from IDI_APPLICATION (32512) up name system icons, which are
        // loaded without an instance: "#32513" comes from the system, "#101" from the program.
        const ResourceName icon(name + 1);
        SetImage(LoadIcon(icon.Number() >= IDI_APPLICATION ? nullptr : creation.hInstance, icon));
    }
    if (Kind() == SS_BITMAP)
        SetImage(loaded_ = LoadPicture(creation.hInstance, ResourceName(name + 1)));
}

DWORD StaticControl::Kind() const {
    // The kinds are numbers, not flags, so they must be masked and compared whole: SS_ICON is 3,
    // which contains the bits of SS_CENTER (1) and SS_RIGHT (2).
    return Style() & SS_TYPEMASK;
}

LRESULT StaticControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCHITTEST:
        // HTTRANSPARENT hands the mouse to the window beneath, so the click cases below are
        // reached by mouse only with SS_NOTIFY.
        return Has(SS_NOTIFY) ? HTCLIENT : HTTRANSPARENT;
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_SETTEXT:
        // The default handling stores the text, and must come before the redraw because PaintText
        // reads it back from the window.
        Default(message, wParam, lParam);
        Redraw();
        return TRUE;
    case WM_LBUTTONDOWN:
        NotifyCommand(STN_CLICKED);
        return 0;
    case WM_LBUTTONDBLCLK:
        NotifyCommand(STN_DBLCLK);
        return 0;
    case STM_SETIMAGE:
        // The image type in wParam is not looked at; the control's own kind decides how the handle
        // is read.
        return reinterpret_cast<LRESULT>(SetImage(reinterpret_cast<HANDLE>(lParam)));
    case STM_SETICON:
        return reinterpret_cast<LRESULT>(SetImage(reinterpret_cast<HANDLE>(wParam)));
    case STM_GETIMAGE:
    case STM_GETICON:
        return reinterpret_cast<LRESULT>(image_);
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

// Returns the handle it replaces, so that the sender can free its own. The handle must fit the
// control's kind, since the kind alone selects the cast to icon or bitmap, here and in
// PaintPicture.
HANDLE StaticControl::SetImage(HANDLE image) {
    const HANDLE previous = image_;
    image_ = image;
    const SIZE size = Kind() == SS_ICON ? PictureSize(static_cast<HICON>(image))
                                        : PictureSize(static_cast<HBITMAP>(image));
    // The control takes its picture's size, unless it centres it.
    if (image && !Has(SS_CENTERIMAGE))
        SetWindowPos(Window(), nullptr, 0, 0, size.cx, size.cy,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    Redraw();
    return previous;
}

void StaticControl::Paint(HDC dc, const RECT& client) {
    switch (Kind()) {
    case SS_OWNERDRAW:
        return PaintByOwner(dc, client);
    case SS_ICON:
    case SS_BITMAP:
        return PaintPicture(dc, client);
    case SS_ETCHEDHORZ:
        // A rectangle one pixel high leaves only a line of the frame; the vertical kind does the
        // same with its width.
        return DrawGroupFrame(dc, {client.left, client.top, client.right, client.top + 1});
    case SS_ETCHEDVERT:
        return DrawGroupFrame(dc, {client.left, client.top, client.left + 1, client.bottom});
    case SS_ETCHEDFRAME:
        return DrawGroupFrame(dc, client);
    default:
        return PaintText(dc, client);
    }
}

void StaticControl::PaintText(HDC dc, const RECT& client) {
    FillBackground(WM_CTLCOLORSTATIC, dc, client);
    LabelText::Shape shape;
    // With SS_NOPREFIX an "&" is an ordinary character instead of marking the next one.
    shape.hasMark = !Has(SS_NOPREFIX);
    for (const TextShape& each : kTextShapes)
        if (each.kind == Kind()) {
            shape.align = each.align;
            shape.wraps = each.wraps;
        }
    const LabelText text(TextOf(Window()), Font(), client.right - client.left, shape);
    // Height left over by the text: 20 pixels for a text of 13 leave 7, so centring starts it 3
    // lower. For a text that is too tall it is negative, and the text starts above the client
    // area.
    const int room = client.bottom - client.top - text.Size().cy;
    // Comes after the background, whose WM_CTLCOLORSTATIC lets the parent choose a text colour; a
    // disabled control's colour has to replace that one.
    if (!IsEnabled()) SetTextColor(dc, TextColour(false));
    text.Draw(dc, client.left, client.top + (Has(SS_CENTERIMAGE) ? room / 2 : 0));
}

void StaticControl::PaintPicture(HDC dc, const RECT& client) {
    FillBackground(WM_CTLCOLORSTATIC, dc, client);
    if (!image_) return;
    const bool isIcon = Kind() == SS_ICON;
    const SIZE size = isIcon ? PictureSize(static_cast<HICON>(image_))
                             : PictureSize(static_cast<HBITMAP>(image_));
    // The client area starts at 0, so its right and bottom serve as width and height: an icon of
    // 32 in a width of 100 starts at 34.
    const POINT corner = Has(SS_CENTERIMAGE)
                             ? POINT{(client.right - size.cx) / 2, (client.bottom - size.cy) / 2}
                             : POINT{client.left, client.top};
    if (isIcon)
        DrawIcon(dc, corner.x, corner.y, static_cast<HICON>(image_));
    else
        DrawPicture(dc, corner, static_cast<HBITMAP>(image_));
}

void StaticControl::PaintByOwner(HDC dc, const RECT& client) {
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_STATIC;
    item.CtlID = static_cast<UINT>(Id());
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = IsEnabled() ? 0 : ODS_DISABLED;
    item.hwndItem = Window();
    item.hDC = dc;
    item.rcItem = client;
    // Asked first, so that the parent finds its own colours already in the device context when it
    // draws.
    AskColours(WM_CTLCOLORSTATIC, dc);
    // SendMessage returns only after the parent has drawn, so the record may live on the stack.
    SendMessage(Parent(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

} // namespace platform
