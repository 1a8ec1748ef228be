#pragma once

#include "graphics/postscript/embedded_glyph.h"

class GuiFont;
class PostScriptText;

// A TrueType font as a font of procedures that draw its glyphs: those alone that are given. Throws
// a FontException when it can't be read.
//
// East Asian fonts show two bytes a character: strings then hold its Unicode number.
void WriteType3Font(PostScriptText& out, const GuiFont& font, const std::string& fontName,
                    const EmbeddedGlyphs& glyphs, bool isCjk);
