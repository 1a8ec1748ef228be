/*
 * Lays out a label once, when it is constructed, and draws it as often as needed. The constructor
 * strips carriage returns, takes out the key mark, and breaks the text into lines that Draw later
 * puts out one by one. Draw leaves the context's font and background mode as it found them.
 */
#include "platform/controls/label_text.h"

#include "platform/fonts.h"
#include "platform/gdi.h"

namespace platform {

namespace {

// Labels come with CR LF.
std::u16string WithoutReturns(std::u16string_view text) {
    std::u16string plain(text);
    std::erase(plain, u'\r');
    return plain;
}

} // namespace

LabelText::LabelText(std::u16string_view raw, HFONT font, int width, Shape shape)
    : text_(WithoutReturns(raw)), measure_(font) {
    if (shape.hasMark) {
        Label label(text_);
        text_ = std::move(label.text);
        // The index counts in the text without its mark, so text_ and marked_ have to be taken
        // together.
        marked_ = label.marked;
    }
    TextFlow flow;
    flow.width = width;
    flow.wraps = shape.wraps;
    flow.align = shape.align;
    // Format 0 is the one that FontMeasure's constructor gave the font to.
    layout_.Build(StyledText(text_, 0), flow, measure_);
}

void LabelText::Draw(HDC dc, int left, int top) const {
    const HGDIOBJ font = SelectObject(dc, measure_.Font(0));
    const int mode = SetBkMode(dc, TRANSPARENT);
    for (const TextLine& line : layout_.Lines())
        ExtTextOut(dc, left + line.x, top + line.top, 0, nullptr, text_.data() + line.start,
                   static_cast<UINT>(line.end - line.start), nullptr);
    if (marked_ >= 0) DrawMark(dc, left, top);
    SetBkMode(dc, mode);
    SelectObject(dc, font);
}

void LabelText::DrawMark(HDC dc, int left, int top) const {
    const int index = layout_.LineOf(marked_);
    const TextLine& line = layout_.Lines()[static_cast<size_t>(index)];
    // The underline lies one pixel below the baseline: with a line top of 0 and an ascent of 12 it
    // is at top + 13.
    const int y = top + line.top + line.ascent + 1;
    const RECT underline{left + layout_.XIn(index, marked_), y,
                         left + layout_.XIn(index, marked_ + 1) - 1, y + 1};
    // The brush takes the text colour, so that the line matches the letters, and is deleted after
    // use.
    HBRUSH brush = CreateSolidBrush(GetTextColor(dc));
    FillRect(dc, &underline, brush);
    DeleteObject(brush);
}

} // namespace platform
