/*
 * Tests the string type where it is easiest to break: positions outside the text, copies of which
 * one grows, and conversions from and to numbers, UTF-8 and code pages. Odd input does not fail
 * but has a fixed answer, such as 0, -1, the nearest limit or a replacement character, and the
 * expectations pin these down. The constant stem is made at compile time; it has to hash like a
 * text made at run time and stay unchanged when a copy of it grows.
 */
#include <gtest/gtest.h>

#include "core/text/text.h"
#include "core/text/typed_number.h"

namespace {

inline constexpr String kStem = u"pen.stem"_s;

TEST(StringTest, AsksOutsideItsEnds) {
    const String text = u"abc";
    EXPECT_EQ(text.At(3), 0);
    // A length of -1 takes everything up to the end.
    EXPECT_EQ(text.Mid(1, -1), u"bc"_s);
    EXPECT_EQ(text.Mid(5), String());
    EXPECT_EQ(text.FindFirst(u'z'), -1);
    EXPECT_EQ(text.FindLast(u'z'), -1);
    EXPECT_EQ(text.Find(u"cd"), -1);
    EXPECT_EQ(text.Last(), u'c');
    EXPECT_EQ(String().Last(), 0);
}

TEST(StringTest, HashIsThatOfStoredFiles) {
    EXPECT_EQ(String().Hash(), 1u);
    EXPECT_EQ(String(u"A").Hash(), 66u);
    // B is 1 above A and P is 31 above the digit 1, so a weight of 31 between neighbours makes
    // these two meet. Equal hashes must not pass for equal texts.
    EXPECT_EQ(String(u"MAP").Hash(), String(u"MB1").Hash());
    EXPECT_FALSE(String(u"MAP") == String(u"MB1"));
    EXPECT_EQ(String(u"pen.stem").Hash(), kStem.Hash());
}

TEST(StringTest, ComparesWithTextsAndBuffers) {
    // The array is longer than its text, so comparing has to stop at the zero and not after 8
    // units.
    const WChar notFull[8] = u"abc";
    const WChar* pointer = notFull;
    const String text = u"abc";
    EXPECT_TRUE(text == notFull && text == pointer && text == u"abc" && u"abc" == text);
    EXPECT_TRUE(text != u"ab" && text != u"abcd" && text != u"abd" && text != u"");
    EXPECT_TRUE(String(u"ab") < text && text < String(u"b") && !(text < text));
    EXPECT_TRUE(String(u"\u00C4.TIF").EqualsNoCase(u"\u00E4.tif"));
}

TEST(StringTest, CopiesKeepTheirTextWhenOneGrows) {
    String first = u"one";
    String second = first;
    second += u" two";
    EXPECT_EQ(first, u"one"_s);
    // Appends the text to itself, so its source may move while it grows.
    second += second;
    EXPECT_EQ(second, u"one twoone two"_s);
    // Each step takes two units, " t", from the text's own buffer: 14 + 100 * 2 = 214.
    for (int i = 0; i < 100; ++i)
        second += TextRef(second.Chars() + 3, 2);
    EXPECT_EQ(second.Length(), 214);
    EXPECT_EQ(second.Mid(210), u" t t"_s);
    String constant = kStem;
    constant += u'!';
    EXPECT_EQ(kStem, u"pen.stem"_s);
    EXPECT_EQ(u"<" + constant + u">" + u'.', u"<pen.stem!>."_s);
}

TEST(StringTest, ReadsNumbers) {
    // White space, the no-break space included, and one sign may lead; reading stops at the first
    // unit that does not fit, and what is too large becomes the nearest limit. So "2,5" gives 2,
    // "+-3" gives 0, and "1e999" gives the largest float.
    struct {
        const WChar* text;
        int integer;
        float real;
    } const cases[] = {
        {u" -12x", -12, -12},
        {u"+7", 7, 7},
        {u"", 0, 0},
        {u"nan", 0, 0},
        {u"-inf", 0, 0},
        {u"2,5", 2, 2},
        {u"\u00A01.25e2", 1, 125},
        {u".5", 0, .5f},
        {u"99999999999", 2147483647, 99999999999.f},
        {u"-99999999999", -2147483647 - 1, -99999999999.f},
        {u"+-3", 0, 0},
        {u"1e999", 1, 3.40282347e+38f},
        {u"1e-999", 1, 0},
    };
    // Fields for one number take the comma too.
    EXPECT_EQ(TypedNumber(u"0,9"), 0.9);
    EXPECT_EQ(TypedNumber(u"-12,5 mm"), -12.5);
    EXPECT_EQ(TypedNumber(u"1,234.5"), 1); // whatever it may be
    for (const auto& each : cases) {
        // ToInt stops at the point or the exponent: 1.25e2 is 1 here and 125 as a float.
        EXPECT_EQ(String(each.text).ToInt(), each.integer) << Utf8Buffer(each.text).Chars();
        EXPECT_EQ(String(each.text).ToFloat(), each.real) << Utf8Buffer(each.text).Chars();
    }
}

TEST(StringTest, WritesNumbers) {
    // The flag drops zeros at the end, but just those behind the point: 10 stays 10, while 2.0000
    // becomes 2.
    EXPECT_EQ(String::FromReal(10.0, 0, true), u"10"_s);
    EXPECT_EQ(String::FromReal(1.5, 4, true), u"1.5"_s);
    EXPECT_EQ(String::FromReal(2.0, 4, true), u"2"_s);
    EXPECT_EQ(String::FromReal(2.0, 2, false), u"2.00"_s);
    // Rounds to -0.00, of which neither the zeros nor the sign may remain.
    EXPECT_EQ(String::FromReal(-0.001, 2, true), u"0"_s);
    EXPECT_EQ(String::FromReal(0.1f, -1, false), u"0.1"_s);
    EXPECT_EQ(String(5003), u"5003"_s);
    // This number has no positive counterpart, so turning its sign before writing the digits would
    // overflow.
    EXPECT_EQ(String::FromInt(INT64_MIN), u"-9223372036854775808"_s);
    EXPECT_EQ(String(4294967295u), u"4294967295"_s);
}

TEST(StringTest, ChangesIntoNewTexts) {
    const String text = u" a\u00A0b%%c ";
    EXPECT_EQ(text.Trimmed(), u"a\u00A0b%%c"_s);
    EXPECT_EQ(text.RemoveWhiteSpace(), u"ab%%c"_s);
    // The new text contains the old one; a search that went back into it would not end.
    EXPECT_EQ(text.Replace(u"%%", u"%%%"), u" a\u00A0b%%%c "_s);
    EXPECT_EQ(text.Replace(u"", u"x"), text);
    EXPECT_EQ(text.Replace(u'b', u'd').RemoveChar(u'%'), u" a\u00A0dc "_s);
    EXPECT_EQ(String(u"\u00C4\u0416z").ToLower(), u"\u00E4\u0436z"_s);
    EXPECT_EQ(String(u'.', 3), u"..."_s);
    EXPECT_EQ(u"%app!"_s.ReplaceAppName(), u"No Application Name!"_s);
}

TEST(StringTest, Convertsto8BitAndBack) {
    const String clef = u"G \U0001D11E \u20AC";
    EXPECT_STREQ(Utf8Buffer(clef).Chars(), "G \xF0\x9D\x84\x9E \xE2\x82\xAC");
    EXPECT_EQ(String::FromUtf8(Utf8Buffer(clef).Chars()), clef);
    // Each invalid byte becomes one U+FFFD, so C0 AF gives two. The literal is split because
    // "\xFFb" would be read as a single escape.
    EXPECT_EQ(String::FromUtf8("a\xFF"
                               "b\xC0\xAF"),
              u"a\uFFFDb\uFFFD\uFFFD"_s);
    // The clef takes two 16-bit units, and each becomes a question mark.
    EXPECT_STREQ(AnsiString(clef, 0).Chars(), "G ?? \x80");
    EXPECT_EQ(String("\x80\x9F", 0), u"\u20AC\u0178"_s);
    EXPECT_EQ(String("\x8A", 1), u"\u00E4"_s);
    EXPECT_STREQ(AnsiString(u"\u00E4", 1).Chars(), "\x8A");
    EXPECT_EQ(String("\x82\xA0", 2), u"\u3042"_s);
    EXPECT_STREQ(AnsiString(u"\u3042\u0E01", 2).Chars(), "\x82\xA0?");
    // With -1 both UTF-8 and a single byte are understood: C3 A4 and a lone E4 give the same
    // letter.
    EXPECT_EQ(String("\xC3\xA4", -1), u"\u00E4"_s);
    EXPECT_EQ(String("\xE4", -1), u"\u00E4"_s);
}

} // namespace
