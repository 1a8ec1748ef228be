#pragma once

#include <string>

#include "platform/controls/font_measure.h"
#include "platform/types.h"
#include "platform/window/interface_text.h"

namespace platform {

// A text of one or more lines in one font, with the key that chooses it underlined.
class LabelText {
public:
    struct Shape {
        TextAlign align = TextAlign::Left;
        bool wraps = true;
        bool hasMark = true; // "&" marks a key
    };

    LabelText(std::u16string_view raw, HFONT font, int width, Shape shape);
    LabelText(std::u16string_view raw, HFONT font, int width)
        : LabelText(raw, font, width, Shape()) {}

    SIZE Size() const { return {layout_.Width(), layout_.Height()}; }
    // In the DC's own colours and font, clipped to nothing but the DC.
    void Draw(HDC dc, int left, int top) const;

private:
    void DrawMark(HDC dc, int left, int top) const;

    std::u16string text_;
    int marked_ = -1;
    FontMeasure measure_;
    TextLayout layout_;
};

} // namespace platform
