/*
 * Shows a field's editing commands as a pop-up menu and sends the chosen one back as a message, so
 * the field does the work itself. Each item's id is the message to send, and items that the given
 * state rules out are greyed.
 */
#include "platform/controls/text/text_menu.h"

#include "platform/clipboard.h"
#include "platform/controls.h"
#include "platform/menus.h"
#include "platform/window.h"

namespace platform {

void ShowTextMenu(HWND field, POINT onScreen, const TextMenuState& state) {
    struct Item {
        const WCHAR* text; // null: a line
        UINT message;
        bool isPossible;
    };
    const Item items[] = {
        {u"&Undo", EM_UNDO, state.canUndo},
        {nullptr, 0, true},
        {u"Cu&t", WM_CUT, state.hasSelection && state.canChange},
        {u"&Copy", WM_COPY, state.hasSelection},
        {u"&Paste", WM_PASTE, state.canChange && IsClipboardFormatAvailable(CF_UNICODETEXT)},
        {u"&Delete", WM_CLEAR, state.hasSelection && state.canChange},
        {nullptr, 0, true},
        {u"Select &All", EM_SETSEL, state.length > 0},
    };
    HMENU menu = CreatePopupMenu();
    for (const Item& item : items)
        AppendMenu(menu,
                   !item.text        ? MF_SEPARATOR
                   : item.isPossible ? MF_STRING
                                     : MF_GRAYED,
                   item.message, item.text);
    SetFocus(field);
    // Returns the chosen id instead of posting a command, and 0 if the menu is closed without a
    // choice.
    const BOOL chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON,
                                       onScreen.x, onScreen.y, 0, field, nullptr);
    DestroyMenu(menu);
    // For EM_SETSEL, 0 and -1 select the whole text; the other messages get zeros.
    if (chosen) SendMessage(field, static_cast<UINT>(chosen), 0, chosen == EM_SETSEL ? -1 : 0);
}

} // namespace platform
