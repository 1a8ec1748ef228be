#pragma once

#include "score/text/styled_string_parser.h"

#include <span>

class FontFace;
class MusicFontSource;

// Builds a new styled text from an old one; the rewriters below change what they care about. They
// answer texts with codes, in the text style of the source.
class StyledStringCopier : public StyledStringParser {
public:
    using StyledStringParser::StyledStringParser;
    const String& Run();

protected:
    void Append(const AtomicTextStyleChange& change) { result_ += change.GetCode(); }
    void AppendRun(const String& run);
    // What is needed to get from one look to another.
    void AppendLook(const TextLook& from, const TextLook& to);

    bool Text(const String& run) override;
    void FontChanged(const String& name) override;
    void SizeChanged(int size) override;
    void BoldChanged(bool on) override;
    void ItalicChanged(bool on) override;
    void UnderlineChanged(bool on) override;
    void NewLine() override { Append(NewLineChange()); }
    void Wildcard(const String& name) override { Append(WildcardChange(name)); }

    String result_;
};

// Leaves out codes that change nothing.
String RemoveRedundantCodes(const StyledString& text);

// The text before a character of the plain text, and the rest of it in the same look. The index is
// limited to the text.
struct SplitStyledText {
    String before;
    String after;
};
SplitStyledText SplitStyledString(const StyledString& text, int index);

// Kinds of codes, as bits.
enum TextCodeKinds : uint32_t {
    BoldCodes = 1,
    ItalicCodes = 2,
    UnderlineCodes = 4,
    FontCodes = 8,
    SizeCodes = 16,
};
// The text in a new look: the changes stand in front, and codes of the kinds that they replace go.
String FilterStyleCodes(const StyledString& text, std::span<const AtomicTextStyleChange> changes,
                        uint32_t dropped);

// Text in a font that is to be replaced takes the new one. Its own bold and italic go with the old.
String ReplaceFont(const StyledString& text, const String& oldFont, const FontFace& face);

// The text in the look of its style; only signs in the font keep it.
String KeepOnlyFont(const StyledString& text, const FontFace& face);

// Characters of symbol fonts stand from U+F000 on. Older texts have them as the font's own codes.
String MapSymbolFonts(const StyledString& text);
String MapToFontCodes(const StyledString& text);
bool IsSymbolFont(const String& name);

StringList CollectWildcards(const StyledString& text);
