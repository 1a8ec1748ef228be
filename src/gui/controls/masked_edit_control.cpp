/*
 * Filters what is typed into an edit field and tells a listener when typing ends.
 * HandleControlMessage sees each key message first: PassesKey sends it to the matching On handler,
 * and a refused one is dropped before the edit control gets it. Enter and Escape skip the mask and
 * go to the listener, which may remove the field during the call.
 */
#include "gui/controls/masked_edit_control.h"

#include "core/text/ansi_string.h"
#include "platform/window.h"

namespace {

// Enter or Escape alone.
bool EndsTyping(WPARAM character, LPARAM keyData) {
    if (character != VK_RETURN && character != VK_ESCAPE) return false;
    const KeyCode key = KeyCode::FromKeyMessage(character, keyData);
    // Ctrl+M and Ctrl+[ give the same characters as Enter and Escape, so the held keys must be
    // checked.
    return !key.IsShift() && !key.IsCtrl() && !key.IsAlt();
}

} // namespace

MaskedEditControl::MaskedEditControl(EventWindow* dialog, EditControlCallback* callback, int id,
                                     const EditMask& mask)
    : EditControl(dialog, callback, id), mask_(mask) {
    Subclass();
}

MaskedEditControl::MaskedEditControl(EventWindow* parent, EditControlCallback* callback, int id,
                                     int x, int y, int width, int height, const String& text,
                                     Look look, const EditMask& mask)
    : EditControl(parent, callback, id, x, y, width, height, text, look), mask_(mask) {
    Subclass();
}

int MaskedEditControl::TextLength(const String& text) const {
    // With bytes counted, a character that takes two bytes uses up two of the maximum.
    return countsBytes_ ? AnsiString(text, 0).Length() : text.Length();
}

bool MaskedEditControl::OnKeyDown(KeyCode key, int) {
    return mask_.AllowsKey(key.GetKey());
}

bool MaskedEditControl::OnKeyUp(KeyCode key) {
    return mask_.AllowsKey(key.GetKey());
}

bool MaskedEditControl::OnChar(WChar character) {
    const String text = TextAfterKey(character, 1);
    const bool isTooLong = maxLength_ >= 0 && TextLength(text) > maxLength_;
    // A text that is already too long may still shrink: with a limit of 5 and 8 characters in the
    // field, Backspace leaves 7, which is fewer than 8, and goes on to the mask. Only growth is
    // refused.
    if (isTooLong && TextLength(text) > TextLength(GetText())) return false;
    // The range is held against the number as the key would leave it, not against the present one.
    return mask_.AllowsCharInRange(character, text.ToInt());
}

bool MaskedEditControl::PassesKey(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CHAR) return OnChar(static_cast<WChar>(wParam));
    const KeyCode key = KeyCode::FromKeyMessage(wParam, lParam);
    return message == WM_KEYUP ? OnKeyUp(key)
                               : OnKeyDown(key, LOWORD(static_cast<uintptr_t>(lParam)));
}

LRESULT MaskedEditControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Copied because the object may be gone after a listener's call; the copy is what IsStillThere
    // asks about before the base class is used.
    const HWND window = handle_;
    switch (message) {
    case WM_KILLFOCUS:
        // The next window is null when the focus goes to none that the platform can name.
        if (keyListener_) keyListener_->EditKeyFocusLost(this, reinterpret_cast<HWND>(wParam));
        break;
    case WM_KEYDOWN:
    case WM_KEYUP:
        if (!PassesKey(message, wParam, lParam)) return 0;
        break;
    case WM_CHAR:
        if (EndsTyping(wParam, lParam)) {
            if (keyListener_) keyListener_->EditKeyEnter(this, wParam == VK_RETURN);
        } else if (!PassesKey(message, wParam, lParam)) {
            return 0;
        }
        break;
    }
    if (!IsStillThere(window)) return 0;
    return EditControl::HandleControlMessage(message, wParam, lParam);
}
