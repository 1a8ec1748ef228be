#include "graphics/postscript/cff_font.h"

#include "graphics/postscript/cff_charset.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/ttf_cmap.h"
#include "graphics/postscript/type1_encryption.h"

#include <optional>

namespace {

constexpr int kPredefinedCharsets = 3; // offsets 0 to 2 name them

void WriteCharstring(PostScriptText& out, const std::vector<uint8_t>& code) {
    const std::vector<uint8_t> encrypted = EncryptType1(code, Type1Key::Charstring);
    out << static_cast<int>(encrypted.size()) << " -| ";
    out.AppendBytes(encrypted);
}

std::string MakeEncoding(const EmbeddedGlyphs& glyphs) {
    std::string text = "/Encoding 256 array\n0 1 255 {1 index exch /.notdef put} for\n";
    for (const EmbeddedGlyph& glyph : glyphs)
        if (glyph.code != EmbeddedGlyph::kNoCode)
            text += "dup " + std::to_string(glyph.code) + " /" + glyph.name + " put\n";
    return text + "readonly def\n";
}

} // namespace

struct CffFont::Glyphs {
    CffIndex charstrings;
    CharstringConverter::Widths widths;
    SubrIndex* localSubrs;
};

CffFont::CffFont(FontBytes table)
    : table_(table), header_(CffHeader::Read(table)), names_(table, header_.size),
      dicts_(table, names_.End()), strings_(table, dicts_.End()),
      globalSubrs_(table, strings_.End(), nextSubrNumber_) {}

void CffFont::WriteType1Font(PostScriptText& out, const std::string& fontName,
                             const TTF_cmap& characterMap, const EmbeddedGlyphs& used) {
    if (dicts_.Count() == 0) return;
    const CffDict dict(dicts_.GetObject(0)); // fonts in files of their own are alone
    const int charstringsOffset = dict.GetOffset(DictOperators::CharStrings);
    if (charstringsOffset <= 0) throw FontException("CFF has no charstrings");
    const std::vector<CffOperand>* const place = dict.Find(DictOperators::Private);
    if (!place || place->size() != 2) throw FontException("CFF has no Private DICT");
    const auto privateSize = static_cast<size_t>((*place)[0].AsInt());
    const auto privateOffset = static_cast<size_t>((*place)[1].AsInt());
    const CffDict privateDict(ByteReader(table_).Slice(privateOffset, privateSize));

    std::optional<SubrIndex> localSubrs;
    const int subrsOffset = privateDict.GetOffset(DictOperators::Subrs);
    if (subrsOffset != 0) {
        localSubrs.emplace(table_, privateOffset + static_cast<size_t>(subrsOffset),
                           nextSubrNumber_);
        localSubrs->AddStandardSubrs();
    }
    const int charsetOffset = dict.GetOffset(DictOperators::Charset);
    if (charsetOffset < kPredefinedCharsets)
        throw FontException("The user of predefined charset IDs is not yet supported");
    const Glyphs glyphs{CffIndex(table_, static_cast<size_t>(charstringsOffset)),
                        {privateDict.GetWidth(DictOperators::DefaultWidthX),
                         privateDict.GetWidth(DictOperators::NominalWidthX)},
                        localSubrs ? &*localSubrs : nullptr};
    const CffCharset charset(table_, static_cast<size_t>(charsetOffset),
                             glyphs.charstrings.Count());

    PostScriptText charstrings;
    WriteGlyph(charstrings, glyphs, 0, ".notdef");
    EmbeddedGlyphs named = used;
    for (EmbeddedGlyph& shown : named) {
        const int glyph = characterMap.GlyphIndex(shown);
        if (shown.name.empty())
            shown.name = MakePostScriptName(strings_.GetString(charset.GetSid(glyph)));
        WriteGlyph(charstrings, glyphs, glyph, shown.name);
    }

    dict.WriteType1Header(out, strings_, fontName, MakeEncoding(named));
    PostScriptText section;
    privateDict.WriteType1Private(section);
    WriteSubrs(section, glyphs.localSubrs);
    section << "2 index /CharStrings " << static_cast<int>(used.size() + 1) << " dict dup begin\n"
            << charstrings
            << "end\nend\nreadonly put\nnoaccess put\ndup /FontName get exch definefont pop\n"
               "mark currentfile closefile\n";
    out.AppendHex(EncryptType1(section.GetBytes(), Type1Key::Section));
    constexpr uint8_t trailer[256] = {}; // how readers find the end of the section
    out.AppendHex(trailer);
    out << "\ncleartomark\n\n";
}

void CffFont::WriteGlyph(PostScriptText& out, const Glyphs& glyphs, int glyph,
                         const std::string& name) {
    CharstringConverter converter(glyphs.widths, globalSubrs_, glyphs.localSubrs);
    converter.Run(glyphs.charstrings.GetObject(glyph));
    out << '/' << name << ' ';
    WriteCharstring(out, converter.GetCode());
    out << " |-\n";
}

void CffFont::WriteSubrs(PostScriptText& out, const SubrIndex* localSubrs) const {
    std::vector<const ConvertedSubr*> slots(static_cast<size_t>(nextSubrNumber_));
    if (localSubrs) localSubrs->CollectConverted(slots);
    globalSubrs_.CollectConverted(slots);
    out << "/Subrs " << nextSubrNumber_ << " array\n";
    for (size_t i = 0; i < slots.size(); ++i) {
        if (!slots[i]) continue; // of an earlier font of the same table
        out << "dup " << static_cast<int>(i) << ' ';
        WriteCharstring(out, slots[i]->code);
        out << " |\n";
    }
    out << "|-\n";
}
