#pragma once

#include "platform/types.h"

#include <string>
#include <string_view>

// Text of captions, menus and other parts that the platform draws itself.
namespace platform {

HFONT InterfaceFont(); // also that of menus
HFONT BoldInterfaceFont();

enum class TextPlace : uint8_t { Left, Centre, Right };

// One line, in the middle of the rectangle's height. Too long a text ends in an ellipsis.
void DrawTextLine(HDC dc, const RECT& place, std::u16string_view text, COLORREF colour,
                  TextPlace at = TextPlace::Left, HFONT font = nullptr);
int TextWidth(HDC dc, std::u16string_view text, HFONT font = nullptr);

// In labels "&" marks the key that chooses them and "&&" stands for one "&".
struct Label {
    std::u16string text; // without marks
    int marked = -1;     // the marked character's place, -1 for none
    explicit Label(std::u16string_view raw);
    WCHAR Key() const; // in lower case, 0 for none
};
void DrawLabel(HDC dc, const RECT& place, const Label& label, COLORREF colour,
               TextPlace at = TextPlace::Left);

WCHAR LowerCase(WCHAR character);

} // namespace platform
