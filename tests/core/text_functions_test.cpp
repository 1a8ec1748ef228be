/*
 * Tests texts made from resources and formats, their splitting, display and matching, and the
 * exceptions that carry them. The fixture sets FindText as the source of resource texts and names
 * the application, then undoes both along with the message box hook, as all three are global. A
 * rule that runs through the tests is that an argument goes in as it stands: percent signs inside
 * it are not read again.
 */
#include "core/text/text_functions.h"

#include <gtest/gtest.h>

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/text/os_text.h"
#include "core/text/regular_expression.h"

namespace {

String FindText(const ResId& id) {
    switch (id.Number()) {
    case 1:
        return u"Replace %1 by %2 in %app"_s;
    case 2:
        return u"%12 of %3%"_s;
    // StripAfterMarker cuts at this text. Its leading blank belongs to it, so Waltz keeps none at
    // its end.
    case 4206:
        return u" (user)"_s;
    default:
        return String();
    }
}

class ResourceTextTest : public testing::Test {
protected:
    void SetUp() override {
        SetResourceTextFinder(FindText);
        String::SetAppName(u"Vellomar");
    }
    void TearDown() override {
        SetResourceTextFinder(nullptr);
        String::SetAppName(u"No Application Name");
        SetMessageBoxHook(nullptr);
    }
};

// The hook's lambda captures nothing, so what it was shown has to pass through a global.
String g_shown;

TEST_F(ResourceTextTest, ArgumentsAreShownAsTheyStand) {
    // The argument %2 takes the place of %1. Filling in one argument after the other would replace
    // it again by 50%s.
    const String text(ResId(1), u"%2", u"50%s");
    EXPECT_EQ(text, u"Replace %2 by 50%s in Vellomar"_s);
    SetMessageBoxHook([](const String& shown, const String& caption) {
        g_shown = caption + u": " + shown;
        return 6;
    });
    // A text given alone is no format: its %s stays. The 6 is what the hook answered.
    EXPECT_EQ(ShowMessage(text), 6);
    EXPECT_EQ(g_shown, u"Message: Replace %2 by 50%s in Vellomar"_s);
    ShowMessage(u"%s", text);
    EXPECT_EQ(g_shown, u"Message: Replace %2 by 50%s in Vellomar"_s);
    g_shown = String();
}

TEST_F(ResourceTextTest, TakesTheLongestNumberThatNamesAnArgument) {
    StringList arguments;
    for (int i = 1; i <= 12; ++i)
        arguments.Append(u"<" + String(i) + u">");
    // With twelve arguments %12 is the twelfth. With one, as in the next check, it is %1 followed
    // by a 2, and %3 stays because nothing fills it.
    EXPECT_EQ(String(ResId(2), arguments), u"<12> of <3>%"_s);
    EXPECT_EQ(String(ResId(2), u"a"), u"a2 of %3%"_s);
    EXPECT_EQ(String(ResId(99), u"a"), String());
}

TEST_F(ResourceTextTest, StripsTheMarkerOfUserComponents) {
    String name = u"Waltz (user) (user)";
    // Cuts at the first marker, so the second goes with it.
    StripAfterMarker(name);
    EXPECT_EQ(name, u"Waltz"_s);
    SetResourceTextFinder(nullptr);
    StripAfterMarker(name);
    EXPECT_EQ(name, u"Waltz"_s) << "a missing marker cuts nothing";
}

TEST(TextFunctionsTest, SplitsAtSeparators) {
    StringList parts;
    SplitText(u"a,b;,", u",;", parts);
    // A separator at the end still has a part behind it, so two empty parts follow b; true leaves
    // them out.
    EXPECT_EQ(parts, (StringList{u"a", u"b", u"", u""}));
    SplitText(u"a,b;,", u",;", parts, true);
    EXPECT_EQ(parts, (StringList{u"a", u"b"}));
    SplitText(u"", u",", parts);
    EXPECT_EQ(parts.Count(), 0);
}

TEST(TextFunctionsTest, FormatsLikePrintf) {
    // 2.25 lies exactly between 2.2 and 2.3 and goes to the even digit.
    EXPECT_EQ(FormatText(u"%s|%5d|%-4d|%05.1f|%x|%c|%%|%.2s|%d", String(u"a%d"), -12, 7, 2.25, -1,
                         u'Z', u"xyz"),
              u"a%d|  -12|7   |002.2|ffffffff|Z|%|xy|%d"_s);
    // The argument's type wins over the letter: 1.5 under %d is written as by %f, and 3 under %s
    // as a number.
    EXPECT_EQ(FormatText(u"%d %s %+d %04d", 1.5, 3, 5, -7), u"1.500000 3 +5 -007"_s);
}

TEST(TextFunctionsTest, FileNamesThatAreNoUtf8Survive) {
    // E9 is not valid UTF-8 here. It becomes the lone surrogate DCE9, which OsText turns back into
    // the same byte.
    const char* const name = "caf\xE9-\xF0\x9D\x84\x9E";
    const String text = OsText::ToString(name);
    EXPECT_EQ(text, u"caf\xDCE9-\U0001D11E"_s);
    EXPECT_STREQ(OsText(text).Chars(), name);
}

TEST(RegularExpressionTest, FindsPatterns) {
    // Case does not matter unless Exact is asked for, beyond ASCII too. A line break separates
    // alternatives, so the second pattern finds alto, and a pattern that is malformed, like a lone
    // parenthesis, matches nothing.
    struct {
        const WChar* pattern;
        const WChar* text;
        bool matches;
    } const cases[] = {
        {u"^vln[. ]+(1|2)$", u"VLN. 2", true},
        {u"^vln\nalto", u"an alto", true},
        {u"\u00C9tude", u"\u00E9TUDE", true},
        {u"a{2,3}b", u"ab", false},
        {u"[\\]]", u"]", true},
        {u"(", u"(", false},
        {u"", u"anything", true},
    };
    SetLogHook([](LogKind, const String&, SourcePosition) {});
    for (const auto& each : cases) {
        EXPECT_EQ(RegularExpression(each.pattern).Matches(each.text), each.matches)
            << Utf8Buffer(each.pattern).Chars();
    }
    SetLogHook(nullptr);
    const RegularExpression exact(u"b(c+)(x)?", RegularExpression::Case::Exact);
    EXPECT_FALSE(exact.Matches(u"aBCC"));
    int start = 0;
    int end = 0;
    // Asks for group 1 and counts in 16-bit units: the clef takes 0 and 1, b is at 2, so cc runs
    // from 3 to 5.
    EXPECT_TRUE(exact.RegexSearch(u"\U0001D11Ebccd", start, end, 1));
    EXPECT_EQ(start * 10 + end, 35);
}

TEST(ExceptionTest, KnowsItsPlaceAndItsKind) {
    try {
        // The check of the position counts 5 lines back from itself to this throw, so a line added
        // between the two needs another number there.
        throw FileSaveFailedException(u"Disk full: \u00E4", 7);
    } catch (const InterruptException& interrupt) {
        EXPECT_EQ(interrupt.GetCode(), 7);
        EXPECT_STREQ(interrupt.what(), "Disk full: \xC3\xA4");
        const auto& error = dynamic_cast<const Exception&>(interrupt);
        EXPECT_EQ(error.GetPosition().line, __LINE__ - 5);
        EXPECT_NE(strstr(error.GetPosition().file, "text_functions_test"), nullptr);
    }
}

} // namespace
