#include "platform/controls/edit_control.h"

#include <algorithm>

#include "platform/controls.h"
#include "platform/controls/text/text_clipboard.h"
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
        const bool isWanted = filter_ && key && key->message == WM_KEYDOWN &&
                              filter_->WantsKeyFromDialog(static_cast<int>(key->wParam));
        return isWanted ? code | DLGC_WANTMESSAGE : code;
    }
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        if (filter_ && filter_->TakesKey(static_cast<int>(wParam), message == WM_SYSKEYDOWN))
            return 0;
        return TextField::Handle(message, wParam, lParam);
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        TextField::Handle(message, wParam, lParam);
        NotifyCommand(message == WM_SETFOCUS ? EN_SETFOCUS : EN_KILLFOCUS);
        return 0;
    case EM_GETSEL:
        return GetSelection(reinterpret_cast<DWORD*>(wParam), reinterpret_cast<DWORD*>(lParam));
    case EM_SETSEL:
        SetSelection(static_cast<int>(wParam), static_cast<int>(lParam));
        return 0;
    case EM_LINEINDEX:
        return LineIndex(static_cast<int>(wParam));
    case EM_LINELENGTH:
        return LineLength(static_cast<int>(wParam));
    case EM_LINEFROMCHAR: {
        const int position = static_cast<int>(wParam);
        return editor_.Layout().LineOf(position < 0 ? editor_.SelectionStart()
                                                    : FromOutside(position));
    }
    case EM_GETLINE: {
        const auto& lines = editor_.Layout().Lines();
        if (wParam >= lines.size()) return 0;
        const std::u16string text = OutsideText(lines[wParam].start, lines[wParam].end);
        auto* target = reinterpret_cast<WCHAR*>(lParam);
        const size_t room = target[0]; // the buffer's first unit says how long it is
        std::copy_n(text.data(), std::min(text.size(), room), target);
        return static_cast<LRESULT>(std::min(text.size(), room));
    }
    default:
        return TextField::Handle(message, wParam, lParam);
    }
}

LRESULT EditControl::GetSelection(DWORD* start, DWORD* end) const {
    const int first = ToOutside(editor_.SelectionStart());
    const int last = ToOutside(editor_.SelectionEnd());
    if (start) *start = static_cast<DWORD>(first);
    if (end) *end = static_cast<DWORD>(last);
    const bool fits = first < 0xFFFF && last < 0xFFFF;
    return fits ? static_cast<LRESULT>(MAKELONG(static_cast<WORD>(first), static_cast<WORD>(last)))
                : -1;
}

void EditControl::SetSelection(int start, int end) {
    if (start < 0) return Select(editor_.Caret(), editor_.Caret());
    Select(FromOutside(start), end < 0 ? editor_.Text().Length() : FromOutside(end));
}

int EditControl::LineIndex(int line) const {
    const auto& lines = editor_.Layout().Lines();
    if (line < 0) line = editor_.Layout().LineOf(editor_.Caret());
    return line < static_cast<int>(lines.size()) ? ToOutside(lines[static_cast<size_t>(line)].start)
                                                 : -1;
}

int EditControl::LineLength(int position) const {
    const int inside = position < 0 ? editor_.Caret() : FromOutside(position);
    const TextLine& line =
        editor_.Layout().Lines()[static_cast<size_t>(editor_.Layout().LineOf(inside))];
    return line.end - line.start;
}

} // namespace platform
