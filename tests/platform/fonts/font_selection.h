/*
 * Creates a font, selects it into a device context and undoes both at the end of the scope, and
 * measures text in whatever font is selected.
 */
#pragma once

#include "platform/fonts.h"
#include "platform/gdi.h"

#include <algorithm>
#include <string>

// A font that a device context has while this lives.
class FontSelection {
public:
    FontSelection(HDC dc, const char16_t* face, int height, int escapement = 0) : dc_(dc) {
        LOGFONT record{};
        record.lfHeight = height;
        record.lfEscapement = escapement;
        // The one more is the closing zero. The name with it must fit into lfFaceName.
        std::copy_n(face, std::char_traits<char16_t>::length(face) + 1, record.lfFaceName);
        font_ = CreateFontIndirect(&record);
        old_ = SelectObject(dc, font_);
    }
    // The old font goes back first, so that the new one is no longer in use when it is deleted.
    ~FontSelection() {
        SelectObject(dc_, old_);
        DeleteObject(font_);
    }

private:
    HDC dc_;
    HFONT font_;
    HGDIOBJ old_;
};

inline int Width(HDC dc, const std::u16string& text) {
    SIZE size{};
    GetTextExtentPoint32(dc, text.c_str(), static_cast<int>(text.size()), &size);
    return size.cx;
}
