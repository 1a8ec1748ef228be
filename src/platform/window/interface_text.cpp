/*
 * Draws and measures single lines of interface text, with shortening, alignment and an underlined
 * access key. Each public drawing or measuring call sets up the device context through a
 * TextSetting, which puts the former state back at the end. DrawPlaced does the layout for plain
 * lines and labels alike and answers where the text begins, from which DrawLabel works out its
 * underline.
 */
#include "platform/window/interface_text.h"

#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/window/plain_drawing.h"

#include <algorithm>
#include <cwctype>

namespace platform {
namespace {

HFONT MakeFont(int weight) {
    LOGFONT record{};
    // A negative height asks for the size of the characters without internal leading. The record
    // starts zeroed, so the copied face name ends with a null.
    record.lfHeight = -11;
    record.lfWeight = weight;
    std::u16string_view face = u"Tahoma";
    std::copy(face.begin(), face.end(), record.lfFaceName);
    return CreateFontIndirect(&record);
}

// Selects a font and the colours of plain text for as long as it lives.
class TextSetting {
public:
    // Each setter returns the former value, which the destructor restores. A null font stands for
    // InterfaceFont().
    TextSetting(HDC dc, HFONT font, COLORREF colour)
        : dc_(dc), font_(SelectObject(dc, font ? font : InterfaceFont())),
          colour_(SetTextColor(dc, colour)), mode_(SetBkMode(dc, TRANSPARENT)),
          align_(SetTextAlign(dc, TA_LEFT | TA_TOP)) {}
    ~TextSetting() {
        SetTextAlign(dc_, align_);
        SetBkMode(dc_, mode_);
        SetTextColor(dc_, colour_);
        SelectObject(dc_, font_);
    }
    TextSetting(const TextSetting&) = delete;
    TextSetting& operator=(const TextSetting&) = delete;

private:
    HDC dc_;
    HGDIOBJ font_;
    COLORREF colour_;
    int mode_;
    UINT align_;
};

SIZE Extent(HDC dc, std::u16string_view text) {
    SIZE size{};
    GetTextExtentPoint32(dc, text.data(), static_cast<int>(text.size()), &size);
    return size;
}

// Draws the text and answers its top left corner.
POINT DrawPlaced(HDC dc, const RECT& place, std::u16string_view text, TextPlace at) {
    SIZE size = Extent(dc, text);
    int room = place.right - place.left;
    std::u16string shortened;
    if (size.cx > room) {
        int ellipsis = Extent(dc, u"\u2026").cx;
        int fitting = 0;
        // Room for the ellipsis is set aside first: with 50 available and an ellipsis of 8, the
        // text gets 42. If not even that fits, clipping cuts the rest.
        GetTextExtentExPoint(dc, text.data(), static_cast<int>(text.size()),
                             std::max(room - ellipsis, 0), &fitting, nullptr, &size);
        shortened = std::u16string(text.substr(0, fitting)) + u"\u2026";
        text = shortened;
        size = Extent(dc, text);
        // Shortened text starts at the left whatever was asked.
        at = TextPlace::Left;
    }
    POINT corner{place.left, place.top + (place.bottom - place.top - size.cy) / 2};
    if (at == TextPlace::Centre) corner.x += (room - size.cx) / 2;
    if (at == TextPlace::Right) corner.x = place.right - size.cx;
    ExtTextOut(dc, corner.x, corner.y, ETO_CLIPPED, &place, text.data(),
               static_cast<UINT>(text.size()), nullptr);
    return corner;
}

} // namespace

HFONT InterfaceFont() {
    // Made once and shared, so callers must not delete it.
    static HFONT font = MakeFont(FW_NORMAL);
    return font;
}

HFONT BoldInterfaceFont() {
    static HFONT font = MakeFont(FW_BOLD);
    return font;
}

void DrawTextLine(HDC dc, const RECT& place, std::u16string_view text, COLORREF colour,
                  TextPlace at, HFONT font) {
    if (text.empty() || place.right <= place.left) return;
    TextSetting setting(dc, font, colour);
    DrawPlaced(dc, place, text, at);
}

int TextWidth(HDC dc, std::u16string_view text, HFONT font) {
    TextSetting setting(dc, font, 0);
    return Extent(dc, text).cx;
}

Label::Label(std::u16string_view raw) {
    // "&File" becomes "File" with mark 0, and "A&&B" becomes "A&B" without a mark. A single & at
    // the very end stays as text, and of several marks the last one counts.
    for (size_t i = 0; i < raw.size(); i++) {
        bool isMark = raw[i] == u'&' && i + 1 < raw.size();
        if (isMark && raw[++i] != u'&') marked = static_cast<int>(text.size());
        text += raw[i];
    }
}

WCHAR Label::Key() const {
    return marked < 0 ? 0 : LowerCase(text[marked]);
}

void DrawLabel(HDC dc, const RECT& place, const Label& label, COLORREF colour, TextPlace at) {
    if (label.text.empty() || place.right <= place.left) return;
    TextSetting setting(dc, nullptr, colour);
    POINT corner = DrawPlaced(dc, place, label.text, at);
    if (label.marked < 0) return;
    std::u16string_view text = label.text;
    int left = corner.x + Extent(dc, text.substr(0, label.marked)).cx;
    TEXTMETRIC metrics{};
    GetTextMetrics(dc, &metrics);
    int top = corner.y + metrics.tmAscent + 1;
    RECT line{left, top, left + Extent(dc, text.substr(label.marked, 1)).cx - 1, top + 1};
    // Leaves out the underline when the marked letter lies beyond the place, as it can in a
    // shortened label.
    if (line.right <= place.right) FillArea(dc, line, colour);
}

WCHAR LowerCase(WCHAR character) {
    return static_cast<WCHAR>(std::towlower(character));
}

} // namespace platform
