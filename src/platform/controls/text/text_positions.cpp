// Positions, lines and texts of a TextField as messages carry them.

#include "platform/controls/text/text_field.h"

#include <algorithm>

#include "platform/controls.h"
#include "platform/controls/text/text_clipboard.h"

namespace platform {

// Inside, a line end is the single unit u'\n'; where pairsLineEnds_ is set it counts as two
// outside, so each one before the position adds one. In "a\nb" the b is at 2 inside and at 3
// outside. The position must lie within the text, because the count runs up to it.
int TextField::ToOutside(int position) const {
    if (!pairsLineEnds_) return position;
    const auto& units = editor_.Text().Units();
    return position + static_cast<int>(std::count(units.begin(), units.begin() + position, u'\n'));
}

// Takes two off the position for a line end and one for any other unit until it runs out. In
// "a\nb" outside position 3 gives 2, while 2, the middle of the pair, falls back to 1, before the
// line end. A position past the text gives its length.
int TextField::FromOutside(int position) const {
    if (!pairsLineEnds_) return std::min(position, editor_.Text().Length());
    int inside = 0;
    for (const WCHAR unit : editor_.Text().Units()) {
        position -= unit == u'\n' ? 2 : 1;
        if (position < 0) break;
        ++inside;
    }
    return inside;
}

std::u16string TextField::OutsideText(int start, int end, std::u16string_view lineEnd) const {
    std::u16string text;
    for (int i = start; i < end; ++i) {
        const WCHAR unit = editor_.Text().Units()[static_cast<size_t>(i)];
        unit == u'\n' ? text += lineEnd : text += unit;
    }
    return text;
}

LRESULT TextField::HandlePositions(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown) {
    const TextLayout& layout = editor_.Layout();
    const int position = static_cast<int>(wParam);
    // A result of 0 can be a real answer, so only this flag tells the caller whether the message
    // was handled here.
    isKnown = true;
    switch (message) {
    case EM_GETSEL:
        return GetSelection(reinterpret_cast<DWORD*>(wParam), reinterpret_cast<DWORD*>(lParam));
    case EM_SETSEL:
        SetSelection(position, static_cast<int>(lParam));
        return 0;
    case EM_LINEINDEX:
        return LineIndex(position);
    case EM_LINELENGTH:
        return LineLength(position);
    case EM_LINEFROMCHAR:
        return layout.LineOf(position < 0 ? editor_.SelectionStart() : FromOutside(position));
    case EM_GETLINE:
        return CopyLine(wParam, reinterpret_cast<WCHAR*>(lParam));
    case EM_GETLINECOUNT:
        return static_cast<LRESULT>(layout.Lines().size());
    case EM_GETFIRSTVISIBLELINE:
        return layout.LineAt(scrollY_);
    default:
        isKnown = false;
        return 0;
    }
}

LRESULT TextField::GetSelection(DWORD* start, DWORD* end) const {
    const int first = ToOutside(editor_.SelectionStart());
    const int last = ToOutside(editor_.SelectionEnd());
    if (start) *start = static_cast<DWORD>(first);
    if (end) *end = static_cast<DWORD>(last);
    // The packed result has 16 bits for each end. Two ends of 0xFFFF would look like -1, so that
    // value already counts as too large; the pointers get the full numbers in either case.
    const bool fits = first < 0xFFFF && last < 0xFFFF;
    return fits ? static_cast<LRESULT>(MAKELONG(static_cast<WORD>(first), static_cast<WORD>(last)))
                : -1;
}

// A negative start drops the selection at the caret, and a negative end means the end of the text,
// so 0 and -1 select everything.
void TextField::SetSelection(int start, int end) {
    if (start < 0) return Select(editor_.Caret(), editor_.Caret());
    Select(FromOutside(start), end < 0 ? editor_.Text().Length() : FromOutside(end));
}

int TextField::LineIndex(int line) const {
    const auto& lines = editor_.Layout().Lines();
    if (line < 0) line = editor_.Layout().LineOf(editor_.Caret());
    return line < static_cast<int>(lines.size()) ? ToOutside(lines[static_cast<size_t>(line)].start)
                                                 : -1;
}

int TextField::LineLength(int position) const {
    const TextLayout& layout = editor_.Layout();
    // The argument is a position in the text, not a line number; a negative one means the caret's
    // line.
    const int inside = position < 0 ? editor_.Caret() : FromOutside(position);
    const TextLine& line = layout.Lines()[static_cast<size_t>(layout.LineOf(inside))];
    return line.end - line.start;
}

// The buffer's first unit says how long it is; no zero is written.
LRESULT TextField::CopyLine(size_t line, WCHAR* target) const {
    const auto& lines = editor_.Layout().Lines();
    if (line >= lines.size()) return 0;
    const std::u16string text = OutsideText(lines[line].start, lines[line].end);
    // The capacity must be read before the copy, which overwrites that unit. With 10 units of text
    // and a capacity of 4, 4 are copied and 4 is returned.
    const size_t length = std::min<size_t>(text.size(), target[0]);
    std::copy_n(text.data(), length, target);
    return static_cast<LRESULT>(length);
}

} // namespace platform
