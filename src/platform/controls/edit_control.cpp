/*
 * Adds to TextField what a plain edit control needs: notices to the parent, the digits-only style
 * and a filter that sees keys first. Handle asks the filter, if one is set, before the field gets
 * a key. Whatever the filter leaves goes on to TextField.
 */
#include "platform/controls/edit_control.h"

#include "platform/controls.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr int kTypingLimit = 32766;

} // namespace

EditControl::EditControl() : TextField(true) {
    SetLimit(kTypingLimit);
}

void EditControl::TextChanged() {
    NotifyCommand(EN_CHANGE);
}

bool EditControl::Accepts(WCHAR character) const {
    return !Has(ES_NUMBER) || (character >= u'0' && character <= u'9');
}

LRESULT EditControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE: {
        const auto* key = reinterpret_cast<const MSG*>(lParam);
        const LRESULT code = TextField::Handle(message, wParam, lParam);
        // The parameter is null when a dialog asks in general and not about one message, so the
        // key is tested before it is read.
        const bool isWanted = filter_ && key && key->message == WM_KEYDOWN &&
                              filter_->WantsKeyFromDialog(static_cast<int>(key->wParam));
        return isWanted ? code | DLGC_WANTMESSAGE : code;
    }
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        // A key taken by the filter ends here and does not reach the field.
        if (filter_ && filter_->TakesKey(static_cast<int>(wParam), message == WM_SYSKEYDOWN))
            return 0;
        return TextField::Handle(message, wParam, lParam);
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        // The field deals with the focus first, so that it is up to date when the parent is told.
        TextField::Handle(message, wParam, lParam);
        NotifyCommand(message == WM_SETFOCUS ? EN_SETFOCUS : EN_KILLFOCUS);
        return 0;
    default:
        return TextField::Handle(message, wParam, lParam);
    }
}

} // namespace platform
