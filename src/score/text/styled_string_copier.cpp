/*
 * Rewrites styled texts by parsing them: the base copier answers each run and code by writing the
 * same to result_, and the classes derived from it change single steps to drop, add or replace
 * codes, to split the text or to map characters. Its handlers first tell the parser of a change,
 * so that Look() is up to date, and then write the code. The functions at the end wrap these
 * classes, one object for one run, because result_ grows as the parsing goes on. Collecting
 * wildcards needs the parser alone.
 */
#include "score/text/styled_string_copier.h"

#include "core/font_face.h"
#include "core/text/ansi_string.h"
#include "graphics/font_table.h"
#include "score/text/styled_string.h"

#include <algorithm>

// The answer refers to a member and ends with the copier. The functions below return it as a
// String of their own, which is made before their temporary copier goes.
const String& StyledStringCopier::Run() {
    Parse();
    return result_;
}

// A backslash of the text has to be written as such, or it would start a code.
void StyledStringCopier::AppendRun(const String& run) {
    // Only a run that is a single backslash is escaped. Longer runs go out as they are, which the
    // splitter relies on when it passes the code of a wildcard as a run.
    if (run == u"\\")
        result_ += kLiteralBackslash;
    else
        result_ += run;
}

// Writes just the codes that lead from one look to the other: from size 10 bold to size 12 bold
// takes one size code.
void StyledStringCopier::AppendLook(const TextLook& from, const TextLook& to) {
    if (!(from.font == to.font)) Append(FontChange(to.font));
    if (from.size != to.size) Append(SizeChange(static_cast<float>(to.size)));
    if (from.bold != to.bold) Append(StyleToggleChange(TextToggle::Bold, to.bold));
    if (from.italic != to.italic) Append(StyleToggleChange(TextToggle::Italic, to.italic));
    if (from.underline != to.underline)
        Append(StyleToggleChange(TextToggle::Underline, to.underline));
}

bool StyledStringCopier::Text(const String& run) {
    AppendRun(run);
    return false;
}

void StyledStringCopier::FontChanged(const String& name) {
    StyledStringParser::FontChanged(name);
    Append(FontChange(name));
}

void StyledStringCopier::SizeChanged(int size) {
    StyledStringParser::SizeChanged(size);
    // Takes the code as it was written. Built anew from the size, an int, it could lose a
    // fraction, as size codes take a float.
    result_ += CodeText();
}

void StyledStringCopier::BoldChanged(bool on) {
    StyledStringParser::BoldChanged(on);
    Append(StyleToggleChange(TextToggle::Bold, on));
}

void StyledStringCopier::ItalicChanged(bool on) {
    StyledStringParser::ItalicChanged(on);
    Append(StyleToggleChange(TextToggle::Italic, on));
}

void StyledStringCopier::UnderlineChanged(bool on) {
    StyledStringParser::UnderlineChanged(on);
    Append(StyleToggleChange(TextToggle::Underline, on));
}

namespace {

// Leaves out codes that change nothing, such as bold on where the text is bold already.
class RedundantCodeRemover : public StyledStringCopier {
public:
    explicit RedundantCodeRemover(const StyledString& source)
        : StyledStringCopier(PartSelection(), source) {
        constexpr int32_t anyPart = 0;
        const TextStyle* style = source.GetTextStyle();
        // Where the style has another size in parts than without one, a size code that changes
        // nothing here may well matter there. All size codes are kept then.
        sizeDiffersInParts_ =
            style && style->GetScaledSize(PartSelection(anyPart)) != style->GetScaledSize();
    }

private:
    template <typename Change>
    void CopyIfChanged(Change change) {
        const TextLook before = Look();
        // Whether a code is redundant shows only after the parser has taken it in, and by then it
        // has been written. So the result is remembered first and put back if the look is the
        // same.
        const String kept = result_;
        change();
        if (Look() == before) result_ = kept;
    }
    void FontChanged(const String& name) override {
        CopyIfChanged([&] { StyledStringCopier::FontChanged(name); });
    }
    void SizeChanged(int size) override {
        if (sizeDiffersInParts_) return StyledStringCopier::SizeChanged(size);
        CopyIfChanged([&] { StyledStringCopier::SizeChanged(size); });
    }
    void BoldChanged(bool on) override {
        CopyIfChanged([&] { StyledStringCopier::BoldChanged(on); });
    }
    void ItalicChanged(bool on) override {
        CopyIfChanged([&] { StyledStringCopier::ItalicChanged(on); });
    }
    void UnderlineChanged(bool on) override {
        CopyIfChanged([&] { StyledStringCopier::UnderlineChanged(on); });
    }

    bool sizeDiffersInParts_;
};

// Splits at an index of the plain text so that both halves can stand alone. Bold "abcd" split at
// 2, with a style that is not bold, gives bold "ab" and bold "cd", each with its own code.
class StyledStringSplitter : public StyledStringCopier {
public:
    StyledStringSplitter(const StyledString& source, int index)
        : StyledStringCopier(PartSelection(), source), index_(index) {}

    SplitStyledText Split() {
        Parse();
        // An index at or behind the end leaves everything in the first half.
        if (!hasSplit_) return {result_, String()};
        return {before_, result_};
    }

private:
    void SplitHere() {
        hasSplit_ = true;
        before_ = result_;
        result_ = String();
        // The second half will be read from the bare style again, so it starts with the codes that
        // lead from there to the look reached here.
        AppendLook(StyleLook(), Look());
    }
    bool Text(const String& run) override {
        // How much of this run belongs to the first half. With index 5 and "abc" starting at 3 it
        // is 2: "ab" goes before the split, "c" after it. A run that ends just at the index stays
        // whole, and the split waits for the next run or line break.
        const int rest = index_ - position_;
        position_ += run.Length();
        if (hasSplit_ || rest >= run.Length()) {
            AppendRun(run);
            return false;
        }
        AppendRun(run.First(rest));
        SplitHere();
        AppendRun(run.Mid(rest));
        return false;
    }
    void NewLine() override {
        // A line break counts as one character, like the space that stands for it in the plain
        // text. At the index itself it goes to the second half.
        if (!hasSplit_ && position_ == index_) SplitHere();
        ++position_;
        StyledStringCopier::NewLine();
    }
    void Wildcard(const String& name) override { Text(WildcardChange(name).GetCode()); }

    int index_;
    int position_ = 0; // in the plain text
    bool hasSplit_ = false;
    String before_;
};

// Writes the given changes in front and leaves out codes of the dropped kinds. The changes are
// only viewed, so they must outlive the filter.
class StyleCodeFilter : public StyledStringCopier {
public:
    StyleCodeFilter(const StyledString& source, std::span<const AtomicTextStyleChange> changes,
                    uint32_t dropped)
        : StyledStringCopier(PartSelection(), source), changes_(changes), dropped_(dropped) {
        AppendChanges();
    }

private:
    void AppendChanges() {
        for (const AtomicTextStyleChange& change : changes_)
            Append(change);
    }
    // The handler runs even for a dropped kind, because the parser has to keep following the look
    // of the source; only what it wrote is taken back.
    template <typename Change>
    void Copy(uint32_t kind, Change change) {
        const String kept = result_;
        change();
        if (dropped_ & kind) result_ = kept;
    }
    // Back to the style's font means back to all of its look: without the code, the rest of it has
    // to be said.
    void FontChanged(const String& name) override {
        const bool isReset = name == kStyleFontName;
        if (!(dropped_ & FontCodes)) {
            StyledStringCopier::FontChanged(name);
            // The way back to the style wipes out the changes at the front as well, so they are
            // said again.
            if (isReset) AppendChanges();
            return;
        }
        TextLook before = Look();
        StyledStringParser::FontChanged(name);
        // With the fonts made equal, AppendLook writes no font code but still the rest of the
        // difference: a reset that ends bold leaves a bold off.
        before.font = Look().font;
        AppendLook(before, Look());
    }
    void SizeChanged(int size) override {
        Copy(SizeCodes, [&] { StyledStringCopier::SizeChanged(size); });
    }
    void BoldChanged(bool on) override {
        Copy(BoldCodes, [&] { StyledStringCopier::BoldChanged(on); });
    }
    void ItalicChanged(bool on) override {
        Copy(ItalicCodes, [&] { StyledStringCopier::ItalicChanged(on); });
    }
    void UnderlineChanged(bool on) override {
        Copy(UnderlineCodes, [&] { StyledStringCopier::UnderlineChanged(on); });
    }

    std::span<const AtomicTextStyleChange> changes_;
    uint32_t dropped_;
};

// Puts a face in place of a font. Within replaced stretches the size, bold, italic and underline
// codes of the source are left out, so the face alone decides on bold and italic there.
class FontReplacer : public StyledStringCopier {
public:
    FontReplacer(const StyledString& source, const String& oldFont, const FontFace& face)
        : StyledStringCopier(PartSelection(), source), oldFont_(oldFont), face_(face),
          isReplacing_(Look().font == face.GetName()) {}

private:
    void FontChanged(const String& name) override {
        StyledStringParser::FontChanged(name);
        isReplacing_ = name == oldFont_;
        Append(FontChange(isReplacing_ ? face_.GetName() : name));
        if (!isReplacing_) return;
        // Both are said even when off, or bold or italic from before would last into the new face.
        Append(StyleToggleChange(TextToggle::Bold, face_.IsBold()));
        Append(StyleToggleChange(TextToggle::Italic, face_.IsItalic()));
    }
    void SizeChanged(int size) override {
        if (!isReplacing_) StyledStringCopier::SizeChanged(size);
    }
    void BoldChanged(bool on) override {
        if (!isReplacing_) StyledStringCopier::BoldChanged(on);
    }
    void ItalicChanged(bool on) override {
        if (!isReplacing_) StyledStringCopier::ItalicChanged(on);
    }
    void UnderlineChanged(bool on) override {
        if (!isReplacing_) StyledStringCopier::UnderlineChanged(on);
    }

    String oldFont_;
    const FontFace& face_;
    bool isReplacing_;
};

// Reduces a text to two looks: the given face with its own bold and italic, and the bare style.
// Other fonts fall back to the style.
class FontFaceMapper : public StyledStringCopier {
public:
    FontFaceMapper(const StyledString& source, const FontFace& face)
        : StyledStringCopier(PartSelection(), source), face_(face),
          isInFace_(StyleLook().font == face.GetName()) {
        // The style is in the face from the start, so no font code will announce it and the
        // toggles have to come first.
        if (isInFace_) AppendToggles();
    }

private:
    void AppendToggles() {
        Append(StyleToggleChange(TextToggle::Bold, face_.IsBold()));
        Append(StyleToggleChange(TextToggle::Italic, face_.IsItalic()));
    }
    void FontChanged(const String& name) override {
        if (name == face_.GetName()) {
            Append(FontChange(name));
            AppendToggles();
            isInFace_ = true;
        } else if (isInFace_) {
            // Written only on leaving the face. With the fonts A, face, B, C and a style in
            // another font, A writes nothing, B leads back to the style, and C again writes
            // nothing.
            Append(DefaultFontChange());
            isInFace_ = false;
        }
    }
    // These codes are dropped without telling the parser, which does no harm as its current look
    // is not asked for here.
    void SizeChanged(int) override {}
    void BoldChanged(bool) override {}
    void ItalicChanged(bool) override {}
    void UnderlineChanged(bool) override {}

    const FontFace& face_;
    bool isInFace_;
};

// Moves characters set in symbol fonts to the page from 0xF000, so that "A" (0x41) becomes 0xF041.
class SymbolFontMapper : public StyledStringCopier {
public:
    using StyledStringCopier::StyledStringCopier;

private:
    static constexpr WChar kSymbolPage = 0xF000;
    static constexpr WChar kLastPlainCode = 0x9F; // above it, code page and Unicode differ

    static WChar ToSymbol(WChar character) {
        // Control characters stay, and so does what is on the page already: mapping a text twice
        // gives the same as once.
        if (character < u' ' || character >= kSymbolPage) return character;
        if (character > kLastPlainCode) {
            constexpr int western = 0;
            const AnsiString code(String(character), western);
            // The cast to uint8_t keeps codes from 0x80 up positive where char is signed;
            // otherwise the sum below would miss the page.
            character = static_cast<uint8_t>(code.Chars()[0]);
        }
        return kSymbolPage + character;
    }
    bool Text(const String& run) override {
        if (!IsSymbolFont(Look().font)) return StyledStringCopier::Text(run);
        // Goes past AppendRun on purpose: a backslash becomes 0xF05C here, which starts no code
        // and needs no escaping.
        for (WChar character : run)
            result_ += ToSymbol(character);
        return false;
    }
};

// The way back. A code that would read as the start of a style code stays where it is.
class FontCodeMapper : public StyledStringCopier {
public:
    using StyledStringCopier::StyledStringCopier;

private:
    bool Text(const String& run) override {
        if (!IsSymbolFont(Look().font)) return StyledStringCopier::Text(run);
        constexpr WChar page = 0xF000;
        for (WChar character : run) {
            // 0xF041 gives 0x41 again, while 0xF05C stays, since 0x5C is the backslash. Characters
            // outside 0xF020 to 0xF0FF are left alone.
            const bool isCode = character >= page + u' ' && character <= page + 0xFF;
            result_ += isCode && character != page + u'\\' ? WChar(character - page) : character;
        }
        return false;
    }
};

class WildcardCollector : public StyledStringParser {
public:
    using StyledStringParser::StyledStringParser;
    StringList names;

private:
    bool Text(const String&) override { return false; }
    void Wildcard(const String& name) override { names.Add(name); }
};

} // namespace

String RemoveRedundantCodes(const StyledString& text) {
    // Without a backslash there is no code to remove, and the parsing is spared.
    if (text.GetText().FindFirst(u'\\') < 0) return text.GetText();
    return RedundantCodeRemover(text).Run();
}

SplitStyledText SplitStyledString(const StyledString& text, int index) {
    // A negative index splits at the very beginning, like 0.
    return StyledStringSplitter(text, std::max(index, 0)).Split();
}

String FilterStyleCodes(const StyledString& text, std::span<const AtomicTextStyleChange> changes,
                        uint32_t dropped) {
    return StyleCodeFilter(text, changes, dropped).Run();
}

String ReplaceFont(const StyledString& text, const String& oldFont, const FontFace& face) {
    return FontReplacer(text, oldFont, face).Run();
}

String KeepOnlyFont(const StyledString& text, const FontFace& face) {
    return FontFaceMapper(text, face).Run();
}

String MapSymbolFonts(const StyledString& text) {
    return SymbolFontMapper(PartSelection(), text).Run();
}

String MapToFontCodes(const StyledString& text) {
    return FontCodeMapper(PartSelection(), text).Run();
}

bool IsSymbolFont(const String& name) {
    // An empty name is no symbol font, and the font table is not asked for it.
    if (name.IsEmpty()) return false;
    FontSpec spec;
    spec.faceName = name;
    return FontTable::Get().GetShared(spec).IsSymbol();
}

StringList CollectWildcards(const StyledString& text) {
    WildcardCollector collector(PartSelection(), text);
    collector.Parse();
    return collector.names;
}
