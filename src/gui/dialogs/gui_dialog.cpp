#include "gui/dialogs/gui_dialog.h"

#include "graphics/gui_bitmap.h"
#include "graphics/window_exception.h"
#include "gui/monitors.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/window_procedure.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/gdi.h"
#include "platform/ime.h"
#include "platform/window.h"

#include <algorithm>
#include <map>
#include <optional>

namespace {

// Controls are measured before their dialog knows its window.
GuiDialog* dialogInCreation = nullptr;
const GuiBitmap* backgroundTexture = nullptr;

ResourceName NameOf(const ResId& id) {
    return id.Name().IsNotEmpty() ? ResourceName(id.Name().Chars()) : ResourceName(id.Number());
}

HWND HandleOf(const GuiWindow* window) {
    return window ? window->GetHandle() : nullptr;
}

POINT GetPlace(const GuiWindow& window) {
    const RECT place = window.GetScreenRectangle();
    return {place.left, place.top};
}

bool operator==(const POINT& a, const POINT& b) {
    return a.x == b.x && a.y == b.y;
}

// Modal dialogs begin in the middle of the screen. One that was moved and then ended with OK opens
// again where it stood.
struct DialogPlace {
    POINT first{};
    std::optional<POINT> chosen;
};
std::map<int, DialogPlace> places; // by the number of the template

void PlaceDialog(GuiDialog& dialog, int number) {
    CentreWindowOnMonitor(dialog, dialog.GetParentWindow());
    DialogPlace& place = places[number];
    if (place.chosen) dialog.MoveWithinWorkArea(place.chosen->x, place.chosen->y);
    place.first = GetPlace(dialog);
}

void KeepPlace(const GuiDialog& dialog, int number) {
    DialogPlace& place = places[number];
    const POINT now = GetPlace(dialog);
    if (!(now == place.first)) place.chosen = now;
}

bool IsColourRequest(UINT message) {
    return message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC;
}

// Texts and boxes, but not the frames around groups.
bool ShowsTexture(HWND control) {
    WChar name[256];
    const String className(name, GetClassName(control, name, 256));
    if (className.EqualsNoCase(u"Static")) return true;
    return className.EqualsNoCase(u"Button") &&
           (GetWindowLong(control, GWL_STYLE) & BS_TYPEMASK) != BS_GROUPBOX;
}

LRESULT ColourOf(HDC dc, HWND control) {
    if (!backgroundTexture || !ShowsTexture(control)) return 0;
    SetBkMode(dc, TRANSPARENT);
    return reinterpret_cast<LRESULT>(GetStockObject(NULL_BRUSH));
}

void SubstituteAppNames(HWND dialog) {
    SubstituteAppName(dialog);
    for (HWND control = GetWindow(dialog, GW_CHILD); control;
         control = GetWindow(control, GW_HWNDNEXT))
        if (ShowsTexture(control)) SubstituteAppName(control);
}

} // namespace

void SubstituteAppName(HWND window) {
    const GuiWindow object(window);
    const String text = object.GetText();
    if (text.Contains(u"%app")) SetWindowText(window, text.ReplaceAppName().Chars());
}

GuiDialog::GuiDialog(const ResId& dialogTemplate, GuiWindow* parent)
    : template_(dialogTemplate), parent_(parent) {}

GuiDialog::GuiDialog(GuiWindow* parent) : parent_(parent) {}

GuiDialog::~GuiDialog() {
    if (dialogInCreation == this) dialogInCreation = nullptr;
    if (isModal_ && IsLiveWindow()) {
        EndDialog(handle_, 0);
        UnbindWindow();
    }
    DestroyOwnedWindow();
}

HWND GuiDialog::Create() {
    return CreateIn(parent_);
}

HWND GuiDialog::CreateIn(const GuiWindow* owner) {
    dialogInCreation = this;
    const HWND window =
        CreateDialogParam(static_cast<HMODULE>(template_.Module()), NameOf(template_),
                          HandleOf(owner), DialogProcedure, reinterpret_cast<LPARAM>(this));
    if (!window) throw WindowException(u"Could not create dialog");
    OwnWindow(window);
    return window;
}

bool GuiDialog::DoModal() {
    isModal_ = true;
    result_ = false;
    dialogInCreation = this;
    const intptr_t answer =
        DialogBoxParam(static_cast<HMODULE>(template_.Module()), NameOf(template_),
                       HandleOf(parent_), DialogProcedure, reinterpret_cast<LPARAM>(this));
    if (answer == -1) throw WindowException(u"Could not create dialog");
    return answer > 0;
}

void GuiDialog::EndModal(bool result) {
    result_ = result;
    if (result && isModal_ && template_.Number()) KeepPlace(*this, template_.Number());
    EndDialog(handle_, result);
    UnbindWindow();
}

bool GuiDialog::OnInitDialog() {
    BuildControls();
    return true;
}

bool GuiDialog::OnCommand(int id, int code, HWND control) {
    const bool isPage = GetWindowLong(handle_, GWL_STYLE) & WS_CHILD; // of a dialog that ends
    if (!isPage && id == IDOK) {
        Accept();
        return true;
    }
    if (!isPage && id == IDCANCEL) {
        Cancel();
        return true;
    }
    return ManagedWindow::OnCommand(id, code, control);
}

void GuiDialog::SetDefaultButton(int id) {
    const LRESULT before = SendMessage(handle_, DM_GETDEFID, 0, 0);
    const int idBefore = LOWORD(static_cast<uintptr_t>(before));
    if (before && idBefore != id)
        SendMessage(GetControl(idBefore), BM_SETSTYLE, BS_PUSHBUTTON, TRUE);
    SendMessage(handle_, DM_SETDEFID, static_cast<WPARAM>(id), 0);
    SendMessage(GetControl(id), BM_SETSTYLE, BS_DEFPUSHBUTTON, TRUE);
}

void GuiDialog::CentreOnParent() {
    const RECT around = HandleOf(parent_) ? parent_->GetScreenRectangle() : GetScreenRect();
    MoveWithinWorkArea((around.left + around.right - GetWidth()) / 2,
                       (around.top + around.bottom - GetHeight()) / 2);
}

void GuiDialog::MoveWithinWorkArea(int x, int y) {
    const RECT area = GetWorkArea();
    SetPosition(std::max<int>(std::min<int>(x, area.right - GetWidth()), area.left),
                std::max<int>(std::min<int>(y, area.bottom - GetHeight()), area.top));
}

void GuiDialog::SetBackgroundTexture(const GuiBitmap* texture) {
    backgroundTexture = texture;
}

const GuiBitmap* GuiDialog::GetBackgroundTexture() {
    return backgroundTexture;
}

bool GuiDialog::Initialise(HWND window) {
    BindWindow(window);
    if (!AcceptsTextInput()) ImmAssociateContext(window, nullptr);
    SetContextHelpId(static_cast<DWORD>(template_.Number()));
    const bool letsPlatformFocus = OnInitDialog();
    if (!handle_) return letsPlatformFocus; // it has ended already
    if (isModal_) PlaceDialog(*this, template_.Number());
    SubstituteAppNames(window);
    return letsPlatformFocus;
}

intptr_t GuiDialog::DialogProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        try {
            return reinterpret_cast<GuiDialog*>(lParam)->Initialise(window);
        } catch (...) {
            ShowCaughtException();
            return TRUE;
        }
    }
    auto* const dialog = static_cast<GuiDialog*>(FindWindowObject(window));
    if (!dialog) {
        if (message != WM_MEASUREITEM || !dialogInCreation) return 0;
        dialogInCreation->MeasureItem(*reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
        return TRUE;
    }
    if (message == WM_DESTROY) {
        dialog->UnbindWindow();
        return 0;
    }
    bool callDefault = true;
    const LRESULT answer = HandleByObject(window, message, wParam, lParam, callDefault);
    if (message == WM_NOTIFY || IsColourRequest(message)) return answer;
    if (callDefault) return 0;
    SetWindowLong(window, DWL_MSGRESULT, answer);
    return TRUE;
}

LRESULT GuiDialog::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                 bool& callDefault) {
    switch (message) {
    case WM_PAINT:
        callDefault = false;
        return Paint(window), 0;
    case WM_ERASEBKGND:
        callDefault = !backgroundTexture;
        return !callDefault;
    case WM_CTLCOLORSTATIC:
        return ColourOf(reinterpret_cast<HDC>(wParam), reinterpret_cast<HWND>(lParam));
    case WM_ACTIVATE:
        return LOWORD(wParam) != WA_INACTIVE ? OnActivate() : OnDeactivate(), 0;
    }
    return ManagedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}

void GuiDialog::Paint(HWND window) {
    WindowPaintSurface surface(window);
    if (backgroundTexture) {
        RECT client;
        GetClientRect(window, &client);
        surface.TileBitmapAt(*backgroundTexture, 0, 0, client.right, client.bottom,
                             surface.GetPaintRect());
    }
    OnPaint(surface);
}
