#pragma once

#include "core/text/utf16_string.h"
#include "graphics/postscript/used_font.h"

#include <memory>

// How a font looks in which texts are drawn.
struct UsedFace {
    String name;
    bool isBold = false;
    bool isItalic = false;
    // Its family has no such font: another one is drawn bolder or slanted.
    bool isMadeBold = false;
    bool isMadeItalic = false;
    UsedFont* font = nullptr;
};

// All fonts of a page, in order of first use.
class UsedFonts {
public:
    const UsedFace& Get(const GuiFont& font); // until the next call
    // Characters that the font lacks come from another one, as on the screen.
    const ShownCharacter& Show(UsedFont& font, char16_t character);

    auto begin() const { return fonts_.begin(); }
    auto end() const { return fonts_.end(); }
    bool IsEmpty() const { return fonts_.empty(); }

private:
    std::vector<UsedFace> faces_;
    std::vector<std::unique_ptr<UsedFont>> fonts_;
};
