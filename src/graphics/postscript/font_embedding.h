#pragma once

#include "core/text/utf16_string.h"

#include <string>
#include <vector>

class GuiFont;
class PostScriptText;
class UsedFont;

// A font that had to be left out of a file, and why.
struct FontEmbeddingError {
    String title;
    String fontName;
    String detail;
    int code = 0;
};
using FontEmbeddingErrors = std::vector<FontEmbeddingError>;

// How the file of a font describes its glyphs.
enum class FontKind { TrueType, PostScript, Other };
FontKind GetFontKind(const GuiFont& font);
bool IsCJKFont(const GuiFont& font);
// The one in its file, or one made from its family and style.
std::string GetPostScriptName(const GuiFont& font);
bool HasPostScriptName(const GuiFont& font);

// Appends the font with the glyphs that are used. False, and an error more, when it can't be done:
// then the printer has to have it.
bool EmbedFont(PostScriptText& out, const UsedFont& font, FontEmbeddingErrors& errors);
