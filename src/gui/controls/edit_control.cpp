/*
 * Wraps a Windows EDIT control, either one that a dialog already has or one created here.
 * Selection, tab stops and replaced text go to the control as messages, and it keeps that state
 * itself. Its notifications come back through OnParentCommand, which hands them to the callback.
 */
#include "gui/controls/edit_control.h"

#include "core/logging/errors.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace {

// The order must match Look, whose value is the index. Framed has no alignment bit and is
// therefore left-aligned, as ES_LEFT is 0.
constexpr DWORD kStyles[] = {ES_LEFT, ES_RIGHT, ES_CENTER, WS_BORDER}; // by Look
constexpr DWORD kAlignmentBits = ES_CENTER | ES_RIGHT;
constexpr int kUnitsPerCharacter = 4; // dialog units

} // namespace

EditControl::EditControl(EventWindow* dialog, EditControlCallback* callback, int id,
                         TextInput textInput)
    : SubclassedControl(dialog, id, textInput), callback_(callback) {}

EditControl::EditControl(EventWindow* parent, EditControlCallback* callback, int id, int x, int y,
                         int width, int height, const String& text, Look look)
    : SubclassedControl(parent, id, NoWindowYet()), callback_(callback) {
    CreateControl(u"EDIT", text,
                  WS_CHILD | WS_VISIBLE | WS_TABSTOP | ES_AUTOHSCROLL |
                      kStyles[static_cast<int>(look)],
                  x, y, width, height);
}

void EditControl::SetAlignment(DWORD alignment) {
    const auto style = static_cast<DWORD>(GetWindowLong(handle_, GWL_STYLE));
    // Both alignment bits are cleared first, since ES_LEFT, being 0, could not remove them. The
    // call returns the old style, which is not 0 for a child window, so 0 means failure.
    if (!SetWindowLong(handle_, GWL_STYLE, (style & ~kAlignmentBits) | alignment))
        LogError(u"Could not set EditControl style"_s);
    Invalidate();
}

void EditControl::AlignLeft() {
    SetAlignment(ES_LEFT);
}

void EditControl::AlignRight() {
    SetAlignment(ES_RIGHT);
}

void EditControl::AlignCentre() {
    SetAlignment(ES_CENTER);
}

void EditControl::SetTabStops(int characters) {
    // A single stop is repeated at equal distances: 8 characters give one every 32 units.
    int units = kUnitsPerCharacter * characters;
    SendMessage(handle_, EM_SETTABSTOPS, 1, reinterpret_cast<LPARAM>(&units));
    Invalidate();
}

void EditControl::GetEditSelection(int& start, int& end) const {
    SendMessage(handle_, EM_GETSEL, reinterpret_cast<WPARAM>(&start),
                reinterpret_cast<LPARAM>(&end));
}

void EditControl::SetSelection(int start, int end, bool now) {
    const auto first = static_cast<WPARAM>(start);
    // EM_SETSEL takes 0 and -1 as the whole text, and a start of -1 as no selection.
    now ? SendMessage(handle_, EM_SETSEL, first, end) : PostMessage(handle_, EM_SETSEL, first, end);
}

void EditControl::SelectLine(int line, bool now) {
    const LRESULT start = SendMessage(handle_, EM_LINEINDEX, static_cast<WPARAM>(line), 0);
    // EM_LINELENGTH wants the index of a character in the line, not the line's number.
    const LRESULT length = SendMessage(handle_, EM_LINELENGTH, static_cast<WPARAM>(start), 0);
    SetSelection(static_cast<int>(start), static_cast<int>(start + length), now);
    // Goes the same way as the selection, sent or posted, so that it scrolls to the new caret and
    // not to the old one.
    now ? SendMessage(handle_, EM_SCROLLCARET, 0, 0) : PostMessage(handle_, EM_SCROLLCARET, 0, 0);
}

String EditControl::GetSelectedText() const {
    int start, end;
    GetEditSelection(start, end);
    if (start < 0 || start >= end) return String();
    return GetText().Mid(static_cast<unsigned>(start), static_cast<unsigned>(end - start));
}

void EditControl::ReplaceSelection(const String& text) {
    const String lines = ToPlatformLineEnds(text);
    SendMessage(handle_, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(lines.Chars()));
}

void EditControl::InsertAtCaret(const String& text) {
    // With nothing selected, the replacement goes in at the caret and removes no text.
    SelectNone();
    ReplaceSelection(text);
}

bool EditControl::OnParentCommand(int code) {
    if (!callback_) return true;
    if (code == EN_SETFOCUS) callback_->EditGotFocus(this);
    if (code == EN_KILLFOCUS) callback_->EditLostFocus(this);
    if (code == EN_CHANGE) callback_->EditChanged(this);
    // With a callback, codes other than these three are kept from the dialog too.
    return false;
}
