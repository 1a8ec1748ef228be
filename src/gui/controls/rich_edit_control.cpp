/*
 * Wraps the platform's Rich Edit control in a window class of its own, so that messages reach the
 * object before the platform's procedure. RegisterRichEditClass must run before a control is made.
 * Text, selection and looks live in the control, and the methods read or change them there by
 * message. HandleMessage decides which keys, characters and menu requests the platform still gets,
 * while changes of selection and wanted size come back through OnNotify.
 */
#include "gui/controls/rich_edit_control.h"

#include "graphics/window_exception.h"
#include "gui/window_procedure.h"
#include "platform/base.h"
#include "platform/controls.h"
#include "platform/ime.h"
#include "platform/rich_edit.h"
#include "platform/window.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

namespace {

constexpr const WChar* kPlatformClass = u"RichEdit20W";
constexpr const WChar* kOwnClass = u"GUIRICHEDIT";
constexpr UINT kUtf16Page = 1200;
constexpr int kTwipsPerPoint = 20;
// The control sends only the notifications that are named in its event mask, and OnNotify waits
// for these two.
constexpr DWORD kEvents = ENM_SELCHANGE | ENM_REQUESTRESIZE;

// Set while the class is registered, before any window can need it.
WNDPROC platformProcedure = nullptr;

LRESULT RichEditProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    bool callDefault = true;
    const LRESULT answer = HandleByObject(window, message, wParam, lParam, callDefault);
    // The object's answer counts only if its handler cleared callDefault; otherwise the platform's
    // procedure handles the message and answers.
    return callDefault ? CallWindowProc(platformProcedure, window, message, wParam, lParam)
                       : answer;
}

CHARFORMAT2 EmptyFormat() {
    CHARFORMAT2 format{};
    // The control tells the versions of this record apart by its size. The empty mask names no
    // attribute, so nothing changes until a caller adds one.
    format.cbSize = sizeof format;
    return format;
}

} // namespace

void RegisterRichEditClass() {
    WNDCLASS record{};
    if (GetClassInfo(nullptr, kOwnClass, &record)) return;
    if (!GetClassInfo(nullptr, kPlatformClass, &record))
        return ReportWindowFailure(u"Could not register Rich Edit window class");
    // Must be saved before the record gets the new procedure, as this is where all default
    // handling goes.
    platformProcedure = record.lpfnWndProc;
    // Makes the copied class local to this module.
    record.style &= ~UINT{CS_GLOBALCLASS};
    record.lpfnWndProc = RichEditProcedure;
    record.hInstance = GetModuleHandle(nullptr);
    record.lpszClassName = kOwnClass;
    if (!RegisterClass(&record)) ReportWindowFailure(u"Could not register Rich Edit window class");
}

void UnregisterRichEditClass() {
    // The platform refuses this while a window of the class exists, so the controls must go first.
    UnregisterClass(kOwnClass, GetModuleHandle(nullptr));
}

RichEditControl::RichEditControl(EventWindow* parent, int id)
    : GuiControlWindow(parent, id, NoWindowYet(), TextInput::Yes) {
    // Starts hidden and without size, so the owner has to place and show it. ES_NOHIDESEL keeps
    // the selection visible when the focus is elsewhere, and ES_WANTRETURN lets Enter break the
    // line instead of pressing a dialog's default button.
    CreateControl(kOwnClass, String(), WS_CHILD | ES_MULTILINE | ES_NOHIDESEL | ES_WANTRETURN, 0, 0,
                  0, 0);
    EnableEvents(true);
}

void RichEditControl::EnableEvents(bool on) {
    // While events are off, changes made by the program lead to no OnSelectionChanged or
    // OnSizeWanted.
    SendMessage(handle_, EM_SETEVENTMASK, 0, on ? kEvents : 0);
}

// --- Texts ---

RichEditControl::Range RichEditControl::GetSelection() const {
    CHARRANGE range{};
    SendMessage(handle_, EM_EXGETSEL, 0, reinterpret_cast<LPARAM>(&range));
    // Equal ends mean a caret with nothing selected.
    return {range.cpMin, range.cpMax};
}

void RichEditControl::Select(int start, int end) {
    // By the platform's rule, 0 and -1 select the whole text.
    const CHARRANGE range{start, end};
    SendMessage(handle_, EM_EXSETSEL, 0, reinterpret_cast<LPARAM>(&range));
}

void RichEditControl::HideSelection(bool hide) {
    SendMessage(handle_, EM_HIDESELECTION, hide, 0);
}

String RichEditControl::GetPlainText() const {
    const GETTEXTLENGTHEX asked{0, kUtf16Page};
    const LRESULT length =
        SendMessage(handle_, EM_GETTEXTLENGTHEX, reinterpret_cast<WPARAM>(&asked), 0);
    if (length <= 0) return String();
    std::vector<WChar> text(static_cast<size_t>(length) + 1);
    // The size is in bytes and includes the closing zero: 10 characters need 22.
    const GETTEXTEX request{static_cast<DWORD>(text.size() * sizeof(WChar)), 0, kUtf16Page, nullptr,
                            nullptr};
    const LRESULT copied = SendMessage(handle_, EM_GETTEXTEX, reinterpret_cast<WPARAM>(&request),
                                       reinterpret_cast<LPARAM>(text.data()));
    // The number of characters really copied counts here, not the length asked for before.
    return String(text.data(), static_cast<int>(copied));
}

void RichEditControl::ReplaceSelection(const String& text) {
    const String lines = ToPlatformLineEnds(text);
    // Without a selection the text goes in at the caret. TRUE lets the user undo it.
    SendMessage(handle_, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(lines.Chars()));
}

void RichEditControl::Cut() {
    SendMessage(handle_, WM_CUT, 0, 0);
}

void RichEditControl::Copy() {
    SendMessage(handle_, WM_COPY, 0, 0);
}

void RichEditControl::Paste() {
    SendMessage(handle_, WM_PASTE, 0, 0);
}

bool RichEditControl::CanUndo() const {
    return SendMessage(handle_, EM_CANUNDO, 0, 0) != 0;
}

void RichEditControl::Undo() {
    SendMessage(handle_, EM_UNDO, 0, 0);
}

void RichEditControl::Redo() {
    SendMessage(handle_, EM_REDO, 0, 0);
}

void RichEditControl::ForgetUndo() {
    SendMessage(handle_, EM_EMPTYUNDOBUFFER, 0, 0);
}

void RichEditControl::EndComposition() {
    SendMessage(handle_, WM_IME_ENDCOMPOSITION, 0, 0);
}

// --- Looks ---

CharacterLook RichEditControl::GetLook() const {
    // Where the selection mixes looks, the control leaves the attribute out of the mask. A mixed
    // face or size then keeps the default of CharacterLook, and a mixed effect counts as off.
    CHARFORMAT2 format = EmptyFormat();
    SendMessage(handle_, EM_GETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
    const auto isOn = [&](DWORD mask, DWORD effect) {
        return (format.dwMask & mask) && (format.dwEffects & effect);
    };
    CharacterLook look;
    if (format.dwMask & CFM_FACE) look.face = format.szFaceName;
    if (format.dwMask & CFM_SIZE)
        look.points = static_cast<float>(format.yHeight) / static_cast<float>(kTwipsPerPoint);
    look.bold = isOn(CFM_BOLD, CFE_BOLD);
    look.italic = isOn(CFM_ITALIC, CFE_ITALIC);
    look.underline = isOn(CFM_UNDERLINE, CFE_UNDERLINE);
    return look;
}

void RichEditControl::SetLook(const CharacterLook& look) {
    // The three effects are set both ways, so a false one is taken away from the text; an empty
    // face or a size of 0 leaves the text's own.
    ApplyLook(look, CFM_BOLD | CFM_ITALIC | CFM_UNDERLINE);
}

void RichEditControl::SetFace(const String& face) {
    CharacterLook look;
    look.face = face;
    // With no effects named, the false values in this look change nothing and bold text stays
    // bold. SetPoints relies on the same.
    ApplyLook(look, 0);
}

void RichEditControl::SetPoints(float points) {
    CharacterLook look;
    look.points = points;
    ApplyLook(look, 0);
}

// `effects`: those that are set, on or off.
void RichEditControl::ApplyLook(const CharacterLook& look, DWORD effects) {
    CHARFORMAT2 format = EmptyFormat();
    format.dwMask = effects;
    format.dwEffects = (look.bold ? CFE_BOLD : 0) | (look.italic ? CFE_ITALIC : 0) |
                       (look.underline ? CFE_UNDERLINE : 0);
    if (!look.face.IsEmpty()) {
        format.dwMask |= CFM_FACE;
        // Leaves at least the last place free, where the zero from EmptyFormat ends the name.
        const size_t length = std::min<size_t>(static_cast<size_t>(look.face.Length()),
                                               std::size(format.szFaceName) - 1);
        std::copy_n(look.face.Chars(), length, format.szFaceName);
    }
    if (look.points > 0) {
        format.dwMask |= CFM_SIZE;
        // Heights are in twentieths of a point: 10.5 points become 210.
        format.yHeight = static_cast<LONG>(std::lround(look.points * kTwipsPerPoint));
    }
    SendMessage(handle_, EM_SETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
}

void RichEditControl::Toggle(DWORD mask, DWORD effect) {
    CHARFORMAT2 format = EmptyFormat();
    SendMessage(handle_, EM_GETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
    // A partly bold selection lacks the mask bit and counts as off, so the first toggle makes all
    // of it bold and the next one none.
    const bool isOn = (format.dwMask & mask) && (format.dwEffects & effect);
    format = EmptyFormat();
    // Naming this one attribute alone keeps the other differences within the selection.
    format.dwMask = mask;
    format.dwEffects = isOn ? 0 : effect;
    SendMessage(handle_, EM_SETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
}

void RichEditControl::ToggleBold() {
    Toggle(CFM_BOLD, CFE_BOLD);
}

void RichEditControl::ToggleItalic() {
    Toggle(CFM_ITALIC, CFE_ITALIC);
}

void RichEditControl::ToggleUnderline() {
    Toggle(CFM_UNDERLINE, CFE_UNDERLINE);
}

void RichEditControl::SetAlignment(Alignment alignment) {
    // Left has no bit of its own, so it is reached by clearing both of these.
    constexpr LONG_PTR kAlignments = ES_CENTER | ES_RIGHT;
    const LONG_PTR wanted = alignment == Alignment::Centre  ? ES_CENTER
                            : alignment == Alignment::Right ? ES_RIGHT
                                                            : 0;
    const LONG_PTR style = GetWindowLong(handle_, GWL_STYLE);
    if ((style & kAlignments) != wanted)
        SetWindowLong(handle_, GWL_STYLE, (style & ~kAlignments) | wanted);
}

void RichEditControl::SetBackgroundColour(GuiColor colour) {
    SendMessage(handle_, EM_SETBKGNDCOLOR, 0, static_cast<LPARAM>(ToColorRef(colour)));
}

// --- Events ---

void RichEditControl::AskForSize() {
    // The answer comes as a notification, through OnNotify to OnSizeWanted, and needs events to be
    // on.
    SendMessage(handle_, EM_REQUESTRESIZE, 0, 0);
}

// The control does its own work: only keys are looked at before.
LRESULT RichEditControl::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                       bool& callDefault) {
    switch (message) {
    case WM_SETFOCUS:
        isKeyTaken_ = false; // a key that ended the editor was let go elsewhere
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        GuiControlWindow::HandleMessage(window, message, wParam, lParam, callDefault);
        // The platform makes a WM_CHAR from a key press even if the press was handled here.
        // Remembering that lets the WM_CHAR case drop the character, which would otherwise be
        // typed as well.
        isKeyTaken_ = !callDefault;
        return 0;
    case WM_KEYUP:
    case WM_SYSKEYUP:
        isKeyTaken_ = false; // an input method writes without keys
        return GuiControlWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    case WM_CHAR:
        callDefault = !isKeyTaken_ && OnChar(static_cast<WChar>(wParam));
        return 0;
    case WM_CONTEXTMENU: {
        // Screen coordinates are negative to the left of or above the main screen, so each half is
        // read as signed: 0xFF9C is -100, not 65436.
        const POINT pointer{static_cast<int16_t>(lParam), static_cast<int16_t>(lParam >> 16)};
        const POINT below = ClientToScreenPoint({0, GetClientRectangle().bottom});
        // An lParam of -1 means that the keyboard asked for the menu, so there is no pointer
        // position and the lower left corner serves instead. If no own menu is shown, the platform
        // handles the request.
        callDefault = !ShowOwnMenu(lParam == -1 ? below : pointer);
        return 0;
    }
    }
    // The result is of no account while callDefault is still true.
    return 0;
}

LRESULT RichEditControl::OnNotify(int, NMHDR* notification) {
    if (notification->code == static_cast<UINT>(EN_SELCHANGE)) OnSelectionChanged();
    if (notification->code == static_cast<UINT>(EN_REQUESTRESIZE)) {
        const RECT& wanted = reinterpret_cast<const REQRESIZE*>(notification)->rc;
        // Only the wanted size is passed on; the rectangle's position is dropped.
        OnSizeWanted(wanted.right - wanted.left, wanted.bottom - wanted.top);
    }
    return 0;
}
