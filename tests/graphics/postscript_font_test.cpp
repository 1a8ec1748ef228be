/*
 * Tests the steps that turn CFF, TrueType and PFB font data into Type 1 fonts for PostScript, from
 * single tables up to a whole font. Most input is spelled out byte by byte. The charstring tests
 * build Type 2 code with Append, send it through Convert and compare the result with Type 1 code
 * built the same way. Bad input must end in a FontException, whose text FailureOf returns.
 */
#include "graphics/postscript/cff_charset.h"
#include "graphics/postscript/cff_font.h"
#include "graphics/postscript/cff_index.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/glyph_names.h"
#include "graphics/postscript/latin_encoding.h"
#include "graphics/postscript/pfb_file.h"
#include "graphics/postscript/quad_contour.h"
#include "graphics/postscript/subr_index.h"
#include "graphics/postscript/ttf_cmap.h"
#include "graphics/postscript/type1_encryption.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <unistd.h>

namespace {

using Bytes = std::vector<uint8_t>;

// Returns an empty string when the action goes through, so an expected "" means success.
// Exceptions of other types pass on and fail the test.
std::string FailureOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const FontException& failure) {
        return Utf8Buffer(failure.GetMessage()).Chars();
    }
    return {};
}

TEST(CffDictTest, ReadsNumbersInAllTheirForms) {
    // In turn: 139 - 139 = 0; the two-byte forms 108 and -108; 16 bits, where FFFF is -1; 32 bits;
    // then decimals in nibbles, where A is the point, C an exponent with minus, E the minus sign
    // and F the end. So E2 A2 5F reads -2.25. The closing 5 is the FontBBox operator.
    const CffDict dict(Bytes{0x8B, 0xF7, 0x00, 0xFB, 0x00, 0x1C, 0xFF, 0xFF, 0x1D,
                             0x00, 0x01, 0x00, 0x00, 0x1E, 0xE2, 0xA2, 0x5F, 0x1E,
                             0x0A, 0x14, 0x05, 0x41, 0xC3, 0xFF, 5});
    const std::vector<CffOperand>& values = *dict.Find(DictOperators::FontBBox);
    const double expected[] = {0, 108, -108, -1, 65536, -2.25, 0.140541e-3};
    ASSERT_EQ(values.size(), std::size(expected));
    for (size_t i = 0; i < values.size(); ++i)
        EXPECT_DOUBLE_EQ(values[i].value, expected[i]);
}

TEST(CffDictTest, RefusesWhatItCannotKnow) {
    const auto parse = [](Bytes bytes) { return FailureOf([&] { CffDict dict(bytes); }); };
    EXPECT_EQ(parse({0x8B}), "operands without operater in DICT data");
    EXPECT_EQ(parse({0x1E, 0xD0, 5}), "Reserved nibble used in DICT data");
    EXPECT_EQ(parse({22}), "First byte of DICT data is neither operand nor operator");
    // An operator may have 48 operands at most, so the same bytes with one more in front must
    // fail.
    Bytes many(48, 0x8B);
    many.push_back(5);
    EXPECT_EQ(parse(many), "");
    many.insert(many.begin(), 0x8B);
    EXPECT_EQ(parse(many), "Too many operand in DICT data");
    EXPECT_THROW(CffDict(Bytes{0x1D, 0x00}), FontException); // ends within a number
}

TEST(CffDictTest, WritesThePrivateDictionaryOfType1) {
    // BlueValues -15 15 706 15, StdHW 68
    const CffDict dict(Bytes{139 - 15, 139 + 15, 0xF9, 0x56, 139 + 15, 6, 139 + 68, 10});
    PostScriptText out;
    dict.WriteType1Private(out);
    const std::string text = out.GetBuffer().Chars();
    for (const char* line : {"/BlueValues [-15 0 706 721] def\n", "/OtherBlues [] def\n",
                             "/BlueScale 0.039625 def\n", "/StdHW [68] def\n"})
        EXPECT_NE(text.find(line), text.npos) << line;
}

TEST(CffCharsetTest, NamesGlyphsInRanges) {
    // Format 1. Glyph 0 is not in the table and has number 0; then come 10 with two more after it,
    // and 50 with none.
    const Bytes ranges{1, 0, 10, 2, 0, 50, 0};
    const CffCharset charset(ranges, 0, 5);
    const int expected[] = {0, 10, 11, 12, 50};
    for (int glyph = 0; glyph < 5; ++glyph)
        EXPECT_EQ(charset.GetSid(glyph), expected[glyph]);
    EXPECT_THROW(charset.GetSid(5), FontException);
    // Format 2 has counts of two bytes. The range 10 to 14 goes one past the last glyph, which is
    // accepted.
    const CffCharset longRange(Bytes{2, 0, 10, 0, 4}, 0, 5);
    EXPECT_EQ(longRange.GetSid(4), 13);
    const CffCharset singleGlyphs(Bytes{0, 0, 10, 0, 7}, 0, 3);
    EXPECT_EQ(singleGlyphs.GetSid(2), 7);
    EXPECT_THROW(CffCharset(Bytes{3, 0, 10, 0, 4}, 0, 5), FontException);
    EXPECT_THROW(CffCharset(ranges, 0, 6), FontException); // it ends before the glyphs do
}

TEST(CffIndexTest, KnowsItsObjectsAndItsEnd) {
    // Two objects with one-byte offsets 1, 3 and 4, counted from the byte before the data. The
    // index ends at 2 + 1 + 3 + 3 = 9, where an empty one follows that is nothing but its count.
    const Bytes table{0, 2, 1, 1, 3, 4, 'a', 'b', 'c', 0, 0};
    const CffStringIndex strings(table, 0);
    // Numbers up to 390 belong to the standard strings, so the font's own start at 391.
    EXPECT_EQ(strings.GetString(391), "ab");
    EXPECT_EQ(strings.GetString(392), "c");
    EXPECT_EQ(strings.GetString(390), "Semibold");
    EXPECT_THROW(strings.GetString(393), FontException);
    EXPECT_EQ(strings.End(), 9u);
    EXPECT_EQ(CffIndex(table, 9).End(), 11u);
    EXPECT_THROW(CffIndex(Bytes({0, 1, 1, 1, 200, 'a'}), 0), FontException);
}

// --- Charstrings ---

void Append(Bytes& code, std::initializer_list<int> numbers, CffOperator op) {
    for (const int number : numbers)
        EncodeType1Number(code, number); // the same in both types, up to 1131
    EncodeType1Operator(code, op);
}

using namespace CharstringOperators;

class CharstringTest : public testing::Test {
protected:
    // Numbers of subroutines count from -107 here.
    static Bytes MakeIndex(const std::vector<Bytes>& objects) {
        // Builds a CFF index with one-byte offsets, which limits the objects to 254 bytes
        // together. Each offset written in the loop is the end of one object and the start of the
        // next.
        Bytes index{0, static_cast<uint8_t>(objects.size())};
        if (objects.empty()) return index;
        index.push_back(1);
        size_t offset = 1;
        index.push_back(1);
        for (const Bytes& object : objects)
            index.push_back(static_cast<uint8_t>(offset += object.size()));
        for (const Bytes& object : objects)
            index.insert(index.end(), object.begin(), object.end());
        return index;
    }

    Bytes Convert(const Bytes& charstring, const std::vector<Bytes>& subrs = {}) {
        // Both tables share one counter, which numbers the converted subroutines across the two.
        int next = 0;
        const Bytes none = MakeIndex({}), table = MakeIndex(subrs);
        SubrIndex global(none, 0, next), local(table, 0, next);
        // 500 is the width of a glyph that states none; 600 is the nominal width to which a stated
        // one is added.
        CharstringConverter converter({500, 600}, global, &local);
        converter.Run(charstring);
        calls_ = next;
        return converter.GetCode();
    }

    int calls_ = 0; // subroutines that were converted
};

TEST_F(CharstringTest, KeepsWidthsAndClosesFigures) {
    Bytes glyph, expected;
    Append(glyph, {20, 1, 2}, RMoveTo); // 20 wider than the nominal width
    Append(glyph, {10, 20, 30}, HLineTo);
    Append(glyph, {5}, VMoveTo);
    Append(glyph, {1, 2, 3, 4, 5}, HHCurveTo);
    // Starts level and ends upright. The fifth number is the sideways part of the end, so it goes
    // before the 4 in the result.
    Append(glyph, {1, 2, 3, 4, 5}, HVCurveTo);
    Append(glyph, {}, EndChar);
    Append(expected, {0, 620}, HSbw);
    Append(expected, {1, 2}, RMoveTo);
    Append(expected, {10}, HLineTo);
    Append(expected, {20}, VLineTo);
    Append(expected, {30}, HLineTo);
    // Type 2 closes a figure by itself at the next move or at the end; Type 1 has to be told.
    Append(expected, {}, ClosePath);
    Append(expected, {5}, VMoveTo);
    Append(expected, {2, 1, 3, 4, 5, 0}, RRCurveTo);
    Append(expected, {1, 0, 2, 3, 5, 4}, RRCurveTo);
    Append(expected, {}, ClosePath);
    Append(expected, {}, EndChar);
    EXPECT_EQ(Convert(glyph), expected);
}

TEST_F(CharstringTest, LeavesOutHints) {
    Bytes glyph, expected;
    Append(glyph, {1, 2}, HStemHM);
    Append(glyph, {3, 4, 5, 6}, HintMask); // two stems more
    // One bit for each stem, 1 + 2 = 3, so the mask takes one byte. It must be skipped as data and
    // not read as an operator.
    glyph.push_back(0xE0);
    Append(glyph, {7}, HMoveTo);
    Append(glyph, {}, EndChar);
    Append(expected, {0, 500}, HSbw);
    Append(expected, {7}, HMoveTo);
    Append(expected, {}, EndChar);
    EXPECT_EQ(Convert(glyph), expected);
}

TEST_F(CharstringTest, CallsSubroutinesThatMakeSenseAlone) {
    Bytes alone, needsOperands, movesWithWidth;
    Append(alone, {0, 100}, RLineTo);
    Append(alone, {}, Return);
    Append(needsOperands, {}, RLineTo);
    Append(needsOperands, {}, Return);
    Append(movesWithWidth, {8, 9}, RMoveTo);
    Append(movesWithWidth, {}, Return);

    Bytes glyph, expected;
    // -107, -106 and -105 mean subroutines 0, 1 and 2. The third one's move takes the 30 left by
    // the glyph as its width, 600 + 30 = 630, so it is written out in place. It still counts as
    // converted, which is why the next one is called as number 1.
    Append(glyph, {30, -105}, CallSubr);
    Append(glyph, {-107}, CallSubr);
    Append(glyph, {3, 4, -106}, CallSubr);
    Append(glyph, {-107}, CallSubr);
    Append(glyph, {}, EndChar);
    Append(expected, {0, 630}, HSbw);
    Append(expected, {8, 9}, RMoveTo);
    Append(expected, {1}, CallSubr);
    // This subroutine finds its operands on the caller's stack and cannot stand alone, so its line
    // is copied into the glyph.
    Append(expected, {3, 4}, RLineTo);
    Append(expected, {1}, CallSubr);
    Append(expected, {}, ClosePath);
    Append(expected, {}, EndChar);
    EXPECT_EQ(Convert(glyph, {alone, needsOperands, movesWithWidth}), expected);
    EXPECT_EQ(calls_, 2); // the one that moves could be called from other glyphs
}

// Many fonts share the end of one figure together with the start of the next.
TEST_F(CharstringTest, CallsSubroutinesThatEndAsTheirCallerDid) {
    Bytes drawsAndMoves, glyph, expected;
    Append(drawsAndMoves, {10, 20}, RLineTo);
    Append(drawsAndMoves, {3}, HMoveTo);
    Append(drawsAndMoves, {}, Return);
    Append(glyph, {1, 2, 3, 4}, HintMask); // upright stems alone
    glyph.push_back(0xC0);
    Append(glyph, {1, 2}, RMoveTo);
    Append(glyph, {-107}, CallSubr);
    Append(glyph, {5, 6}, RLineTo);
    Append(glyph, {}, EndChar);
    Append(expected, {0, 500}, HSbw);
    Append(expected, {1, 2}, RMoveTo);
    // A figure is open before the call and again after it, so the call can stay and the glyph goes
    // on drawing as before.
    Append(expected, {0}, CallSubr);
    Append(expected, {5, 6}, RLineTo);
    Append(expected, {}, ClosePath);
    Append(expected, {}, EndChar);
    EXPECT_EQ(Convert(glyph, {drawsAndMoves}), expected);
}

TEST_F(CharstringTest, RefusesWhatType1DoesNotHave) {
    const auto failure = [&](std::initializer_list<int> numbers, CffOperator op) {
        Bytes glyph;
        Append(glyph, {1, 2}, RMoveTo);
        Append(glyph, numbers, op);
        return FailureOf([&] { Convert(glyph); });
    };
    EXPECT_EQ(failure({1, 2}, RMoveTo), "Operator appears out of order in Type 2 char string");
    EXPECT_EQ(failure({1, 2, 3}, RLineTo),
              "This is not a subroutine and yet the number of parameters were wrong");
    EXPECT_EQ(failure({1}, {12, 35}), "Type 2 operator not yet implemented");
    EXPECT_EQ(failure({}, Return), "Return seen in non-subroutine Type 2 code");
    EXPECT_EQ(failure({1, 2}, RLineTo), "Type 2 char exit without endchar operator");

    // One that calls itself, and one that does so often enough to take forever.
    Bytes endless;
    // The work grows fifty-fold with each level, so reaching the nest limit once must stop the
    // whole conversion and not just one branch.
    for (int i = 0; i < 50; ++i)
        Append(endless, {-107}, CallSubr);
    Append(endless, {}, Return);
    Bytes glyph;
    Append(glyph, {-107}, CallSubr);
    EXPECT_EQ(FailureOf([&] { Convert(glyph, {endless}); }), "Type 2 subroutine nest limit");
}

TEST(Type1Test, WritesNumbersAndEncrypts) {
    const auto encode = [](double value) {
        Bytes code;
        EncodeType1Number(code, value);
        return code;
    };
    // -500 is -(252 - 251) * 256 - 136 - 108. 1131 is the largest number in two bytes, 3 * 256 +
    // 255 + 108; from 1132 on, 255 and four bytes are used. 0.5 is written as 1 2 div.
    EXPECT_EQ(encode(-500), (Bytes{252, 136}));
    EXPECT_EQ(encode(1131), (Bytes{250, 255}));
    EXPECT_EQ(encode(1132), (Bytes{255, 0, 0, 4, 108}));
    EXPECT_EQ(encode(0.5), (Bytes{140, 141, 12, 12}));
    EXPECT_THROW(encode(6554 / 65536.0), FontException);

    // The reader's side of it.
    const Bytes plain{1, 2, 3, 250};
    Bytes read;
    uint32_t r = 4330;
    // The key moves on with the encrypted byte, not the plain one. The first four bytes are
    // filler, which a reader throws away.
    for (const uint8_t c : EncryptType1(plain, Type1Key::Charstring)) {
        read.push_back(static_cast<uint8_t>(c ^ r >> 8));
        r = ((c + r) * 52845 + 22719) & 0xFFFF;
    }
    read.erase(read.begin(), read.begin() + 4);
    EXPECT_EQ(read, plain);
}

TEST(QuadContourTest, RunsThroughThePointsOnTheCurve) {
    const auto write = [](std::vector<OutlinePoint> points) {
        PostScriptText out;
        WriteQuadContour(out, points, "");
        return std::string(out.GetBuffer().Chars());
    };
    // The cubic handles lie two thirds of the way to the quadratic one: 2/3 * 50 = 33 and 2/3 *
    // 100 = 67.
    EXPECT_EQ(write({{0, 0, true}, {50, 100, false}, {100, 0, true}}),
              "0 0 moveto\n33 67 67 67 100 0 curveto\n0 0 lineto\n");
    // With no point on the curve, it starts halfway between the first two, at 30 0, and other
    // halfway points separate the curves.
    EXPECT_EQ(write({{0, 0, false}, {60, 0, false}, {60, 60, false}, {0, 60, false}}),
              "30 0 moveto\n50 0 60 10 60 30 curveto\n60 50 50 60 30 60 curveto\n"
              "10 60 0 50 0 30 curveto\n0 10 10 0 30 0 curveto\n");
}

TEST(CmapSubtableTest, FindsGlyphsOfCodes) {
    // Format 0 has a glyph for each of 256 codes after six bytes of header, and throws beyond
    // them. Format 6 begins at code 32 with the glyphs 7 and 9, and gives glyph 0 for codes
    // outside.
    Bytes all(6, 0), some{0, 6, 0, 0, 0, 0, 0, 32, 0, 2, 0, 7, 0, 9};
    for (int code = 0; code < 256; ++code)
        all.push_back(static_cast<uint8_t>(255 - code));
    const CmapFormat0 format0(all);
    EXPECT_EQ(format0.GlyphIndex(255, 0), 0);
    EXPECT_EQ(format0.GlyphIndex(0, 0), 255);
    EXPECT_THROW(format0.GlyphIndex(256, 0), FontException);
    const CmapFormat6 format6(some);
    const int expected[] = {0, 7, 9, 0};
    for (int code = 31; code <= 34; ++code)
        EXPECT_EQ(format6.GlyphIndex(code, 0), expected[code - 31]);
}

TEST(PFBFileTest, BecomesTextThroughout) {
    const std::string path =
        std::filesystem::temp_directory_path() / ("font" + std::to_string(getpid()) + ".pfb");
    const auto convert = [&](const std::string& bytes) {
        std::ofstream(path) << bytes;
        PostScriptText out;
        PFBFile(DiskFile(String::FromUtf8(path.c_str()))).WritePFA(out);
        return std::string(out.GetBuffer().Chars());
    };
    // A part begins with 80, its kind and its length, low byte first: 2C 01 is 300. Explicit
    // lengths keep the zeros in the strings.
    const std::string text("\x80\1\3\0\0\0%!\n", 9), end("\x80\3");
    std::string bytes("\x80\2\x2C\1\0\0", 6); // 300 of them
    bytes.append(300, '\xAB');
    const std::string font = convert(text + bytes + end);
    // A line break goes before each run of at most 254 digits: 254 + 254 + 92 = 600.
    EXPECT_EQ(font.size(), 3u + 600 + 3); // in three lines
    EXPECT_EQ(font.substr(0, 6), "%!\n\nAB");
    EXPECT_EQ(font[4 + 254], '\n');
    // Others have no marks between their parts.
    const std::string zeros(512, '0');
    // The 0 after CD still belongs to the encrypted part and becomes 30; the last 512 zeros are
    // the trailer. The literal is split so that the escape does not swallow that 0.
    EXPECT_EQ(convert("%!PS eexec\r\xAB\xCD"
                      "0" +
                      zeros + "\rcleartomark"),
              "%!PS eexec\nABCD30\n" + zeros + "\rcleartomark");
    // No end mark, an unknown kind, a part without its mark, and 93 bytes where 300 were
    // announced.
    for (const std::string& damaged :
         {text, text + "\x80\4", text + "x", text + bytes.substr(0, 99)})
        EXPECT_THROW(convert(damaged), FontException);
    std::filesystem::remove(path);
}

// Whatever a font file holds, it ends in a font or in an exception.
TEST(CffFontTest, SurvivesDamagedFonts) {
    FontSpec spec;
    spec.faceName = u"Orlan";
    spec.size = 100;
    const GuiFont font(spec);
    const TTFTable table(font, MakeTableTag("CFF "));
    const TTF_cmap characters(font, false);
    EmbeddedGlyphs glyphs;
    for (char16_t c = 0xF021; c < 0xF080; ++c)
        glyphs.push_back({c & 0xFF, c, {}});
    const FontBytes whole = table.GetReader().GetBytes();
    int refused = 0;
    // The front is hit more densely, because the header and the first tables of a CFF font lie
    // there; after that samples are enough.
    for (size_t at = 0; at < whole.size(); at += at < 2000 ? 13 : 997) {
        Bytes damaged(whole.begin(), whole.end());
        damaged[at] ^= static_cast<uint8_t>(0x55 + at);
        try {
            PostScriptText out;
            CffFont(damaged).WriteType1Font(out, "Damaged", characters, glyphs);
        } catch (const FontException&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 20);
}

TEST(GlyphNamesTest, AreThoseOfType1Fonts) {
    const std::pair<char16_t, const char*> cases[] = {
        {u'Ж', "afii10024"}, {u'ģ', "gcommaaccent"}, {u'ș', "scommaaccent"}, {u'ț', "tcommaaccent"},
        {u'Δ', "Delta"},     {u'ř', "rcaron"},       {u'\uE000', "uniE000"}};
    for (const auto& [character, name] : cases)
        EXPECT_EQ(GlyphNameFor(character), name);
}

TEST(LatinEncodingTest, HasWesternCharactersAlone) {
    const std::pair<char16_t, const char*> cases[] = {
        {u'A', "A"}, {u'€', "Euro"}, {u'é', "eacute"}, {u'·', "periodcentered"}, {u'ž', "zcaron"}};
    for (const auto& [character, name] : cases)
        EXPECT_STREQ(LatinEncoding::GlyphNameOf(LatinEncoding::CodeOf(character)), name);
    // F041 is a symbol code and must not pass for the A in its low byte.
    for (const char16_t character : {u'ř', u'\t', u'\u0081', u'\uF041'})
        EXPECT_EQ(LatinEncoding::CodeOf(character), LatinEncoding::kMissing);
}

} // namespace
