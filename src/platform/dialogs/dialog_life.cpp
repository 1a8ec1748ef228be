// Making dialogs from templates, running modal ones and ending them.

#include <algorithm>
#include <utility>

#include "platform/controls/font_measure.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/dialog_template.h"
#include "platform/fonts.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

using namespace platform;

namespace {

constexpr DWORD kHasFont = 0x40;
constexpr int kPixelsPerInch = 96;
constexpr int kPointsPerInch = 72;

// A negative height asks for the size of the characters without the leading: 9 points give -(9 *
// 96 / 72) = -12. The face is cut to leave room for the NUL, which the zeroed record already
// holds.
HFONT MakeFont(const DialogTemplate& plan) {
    LOGFONT record{};
    record.lfHeight = -MulDiv(plan.points, kPixelsPerInch, kPointsPerInch);
    record.lfWeight = FW_NORMAL;
    record.lfCharSet = DEFAULT_CHARSET;
    const size_t length = std::min<size_t>(plan.face.size(), LF_FACESIZE - 1);
    std::copy_n(plan.face.data(), length, record.lfFaceName);
    return CreateFontIndirect(&record);
}

// The average width of the 52 letters, with 26 added to round to the nearest pixel: 350 gives 376
// / 52 = 7, where plain division would give 6.
SIZE UnitsOf(HFONT font) {
    constexpr std::u16string_view kLetters =
        u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    const int width = TextSize(font, kLetters).cx;
    return {(width + 26) / 52, FontHeight(font)};
}

RECT ToPixels(const RECT& units, SIZE base) {
    return {MulDiv(units.left, base.cx, 4), MulDiv(units.top, base.cy, 8),
            MulDiv(units.right, base.cx, 4), MulDiv(units.bottom, base.cy, 8)};
}

// In the middle of the owner, or of the screen without one; never beyond the work area.
POINT Centred(SIZE size, HWND owner) {
    RECT work;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    RECT around = work;
    if (owner && IsWindowVisible(owner) && !IsIconic(owner)) GetWindowRect(owner, &around);
    const int x = (around.left + around.right - size.cx) / 2;
    const int y = (around.top + around.bottom - size.cy) / 2;
    // std::clamp needs a lower bound that isn't above the upper one. For a dialog of 1200 in a
    // work area from 0 to 1000, the inner max turns -200 into 0, so the dialog starts at the left
    // edge and its title stays in reach.
    return {std::clamp<int>(x, work.left, std::max<int>(work.right - size.cx, work.left)),
            std::clamp<int>(y, work.top, std::max<int>(work.bottom - size.cy, work.top))};
}

// Stops at the first control that can't be made; the caller then destroys the dialog with those
// already there. The control itself is asked whether it is a default button, and the last one that
// says so gives defaultId.
bool MakeControls(HWND dialog, const DialogTemplate& plan, HINSTANCE module, DialogState& state) {
    for (const ControlTemplate& control : plan.controls) {
        const RECT place = ToPixels(control.place, state.units);
        HWND window = CreateWindowEx(
            control.exStyle | WS_EX_NOPARENTNOTIFY, control.className.c_str(), control.text.c_str(),
            control.style | WS_CHILD, place.left, place.top, place.right - place.left,
            place.bottom - place.top, dialog,
            reinterpret_cast<HMENU>(static_cast<intptr_t>(control.id)), module, nullptr);
        if (!window) return false;
        SendMessage(window, WM_SETFONT, reinterpret_cast<WPARAM>(state.font), FALSE);
        if (SendMessage(window, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON)
            state.defaultId = control.id;
    }
    return true;
}

HWND TopLevelOf(HWND window) {
    while (window && (GetWindowLong(window, GWL_STYLE) & WS_CHILD))
        window = GetParent(window);
    return window;
}

// The owner can take the activation only while it is enabled, and while the dialog still has it.
void ReleaseOwner(HWND dialog, DialogState& state) {
    // The lists are emptied as they are taken, so a second call does nothing. EndDialog and
    // RunDialog can therefore both call this.
    for (HWND window : std::exchange(state.disabledWindows, {}))
        if (IsWindow(window)) EnableWindow(window, TRUE);
    HWND owner = std::exchange(state.disabledOwner, nullptr);
    if (owner && IsWindow(owner) && GetActiveWindow() == dialog) SetActiveWindow(owner);
}

// EnableWindow answers true for a window that was disabled already. Such a window isn't noted, so
// a dialog opened from another modal one doesn't enable what the outer one still holds disabled.
// The owner is included even while it is hidden.
void DisableOthers(HWND dialog, HWND owner, DialogState& state) {
    HWND window = GetWindow(GetDesktopWindow(), GW_CHILD);
    for (; window; window = GetWindow(window, GW_HWNDNEXT)) {
        const bool isInReach = window == owner || IsWindowVisible(window);
        if (window == dialog || !isInReach || EnableWindow(window, FALSE)) continue;
        state.disabledWindows.push_back(window);
        if (window == owner) state.disabledOwner = owner;
    }
}

bool ReadTemplate(HINSTANCE module, ResourceName name, DialogTemplate& plan) {
    const HRSRC resource = FindResource(module, name, RT_DIALOG);
    const auto* data = static_cast<const std::byte*>(LockResource(LoadResource(module, resource)));
    return data && plan.Read(data, SizeofResource(module, resource));
}

} // namespace

// The window is made without WS_VISIBLE, so that it needn't appear before its controls exist and
// WM_INITDIALOG was handled; the callers show it. A font made here is marked in ownsFont, unlike
// the shared interface font. Answers null when the window or a control can't be made, or when the
// procedure destroys the dialog during WM_INITDIALOG.
HWND platform::BuildDialog(const DialogTemplate& plan, HINSTANCE module, HWND owner,
                           DLGPROC procedure, LPARAM parameter, bool isModal) {
    const bool isChild = plan.style & WS_CHILD;
    const bool hasFont = (plan.style & kHasFont) && plan.points > 0;
    HFONT font = hasFont ? MakeFont(plan) : InterfaceFont();
    const SIZE units = UnitsOf(font);
    RECT place = ToPixels(plan.place, units);
    if (!isChild) owner = TopLevelOf(owner);
    AdjustWindowRectEx(&place, plan.style, FALSE, plan.exStyle);
    const SIZE size{place.right - place.left, place.bottom - place.top};
    // A template at (0, 0) counts as one without a place and is centred; a child keeps its corner
    // even there.
    const bool hasPlace = isChild || plan.place.left || plan.place.top;
    const POINT corner = hasPlace ? POINT{place.left, place.top} : Centred(size, owner);

    HWND dialog =
        CreateWindowEx(plan.exStyle, u"#32770", plan.title.c_str(), plan.style & ~WS_VISIBLE,
                       corner.x, corner.y, size.cx, size.cy, owner, nullptr, module, nullptr);
    if (!dialog) return nullptr;
    DialogState& state = *DialogState::Of(dialog);
    state.font = font;
    state.ownsFont = hasFont;
    state.units = units;
    state.isModal = isModal;
    SetWindowContextHelpId(dialog, plan.helpId);
    // Set before the font and the controls, so the procedure can already get messages before
    // WM_INITDIALOG.
    SetWindowLong(dialog, DWL_DLGPROC, reinterpret_cast<LONG_PTR>(procedure));
    SendMessage(dialog, WM_SETFONT, reinterpret_cast<WPARAM>(font), 0);
    if (!MakeControls(dialog, plan, module, state)) {
        state.isModal = false; // nobody will read its result
        DestroyWindow(dialog);
        return nullptr;
    }
    HWND first = GetNextDlgTabItem(dialog, nullptr, FALSE);
    const LRESULT wantsFocus =
        SendMessage(dialog, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), parameter);
    // A modal state outlives its window because RunDialog still reads the result. Here RunDialog
    // will not follow, so the state is deleted at once.
    if (!IsWindow(dialog)) {
        if (isModal) delete &state;
        return nullptr;
    }
    // The procedure may have given the focus itself, or disabled the first control.
    HWND focus = GetFocus();
    // The focus is only noted in the state, since the window was created hidden.
    if (wantsFocus)
        state.focus = GetNextDlgTabItem(dialog, nullptr, FALSE);
    else if (IsChild(dialog, focus))
        state.focus = focus;
    return dialog;
}

// Takes over a dialog that was built as modal, and deletes its state at the end. If the procedure
// called EndDialog during WM_INITDIALOG, nothing is disabled or shown, the loop is skipped and the
// result is returned directly.
intptr_t platform::RunDialog(HWND dialog, HWND owner) {
    DialogState& state = *DialogState::Of(dialog);
    owner = TopLevelOf(owner);
    if (!state.hasEnded) DisableOthers(dialog, owner, state);
    // Tested again because disabling windows sends them messages, and a handler may end the dialog
    // meanwhile.
    if (!state.hasEnded) ShowWindow(dialog, SW_SHOW);
    MSG message;
    // The second test ends the loop when the dialog was destroyed without EndDialog; its state is
    // still there to read.
    while (!state.hasEnded && IsWindow(dialog)) {
        if (!GetMessage(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam)); // the outer loop has to see it too
            break;
        }
        // Dialogs that were opened beside this one have their keys, too.
        HWND top = TopLevelOf(message.hwnd);
        if (IsDialogMessage(DialogState::Of(top) ? top : dialog, &message)) continue;
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    // After EndDialog this finds nothing to do. It matters when the loop ended through WM_QUIT or
    // a destroyed window, where the other windows would stay disabled.
    ReleaseOwner(dialog, state);
    DestroyWindow(dialog);
    const intptr_t result = state.result;
    delete &state;
    return result;
}

HWND CreateDialogParam(HINSTANCE module, ResourceName name, HWND owner, DLGPROC procedure,
                       LPARAM parameter) {
    DialogTemplate plan;
    if (!ReadTemplate(module, name, plan)) return nullptr;
    HWND dialog = BuildDialog(plan, module, owner, procedure, parameter, false);
    // BuildDialog left WS_VISIBLE out, so the wish of the template is carried out here. Without
    // that style the caller has to show the dialog.
    if (dialog && (plan.style & WS_VISIBLE)) ShowWindow(dialog, SW_SHOW);
    return dialog;
}

// A failed build also answers -1, so a procedure that ends with -1 can't be told from it.
intptr_t DialogBoxParam(HINSTANCE module, ResourceName name, HWND owner, DLGPROC procedure,
                        LPARAM parameter) {
    DialogTemplate plan;
    HWND dialog = ReadTemplate(module, name, plan)
                      ? BuildDialog(plan, module, owner, procedure, parameter, true)
                      : nullptr;
    return dialog ? RunDialog(dialog, owner) : -1;
}

// Only marks the dialog as ended and hides it; destroying it is left to RunDialog, so the
// procedure can go on using the window after this call. A dialog from CreateDialogParam is hidden
// but not destroyed.
BOOL EndDialog(HWND dialog, intptr_t result) {
    DialogState* state = DialogState::Of(dialog);
    if (!state) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return FALSE;
    }
    state->result = result;
    state->hasEnded = true;
    // Comes before hiding: while the other windows are disabled, the system could not activate the
    // owner and might choose a window of another program.
    ReleaseOwner(dialog, *state);
    ShowWindow(dialog, SW_HIDE);
    PostMessage(dialog, WM_NULL, 0, 0); // wakes the loop
    return TRUE;
}
