/*
 * Pins down how style identifiers are compared, ordered and taken apart. An identifier is made of
 * components joined by dots, and a component "user" ends its category and announces a number. The
 * lists of predefined identifiers are checked by their sizes and a few places.
 */
#include "score/housestyle/style_id.h"

#include <gtest/gtest.h>

namespace {

TEST(StyleId, TextsAreOnePointer) {
    // Joined at run time, so the text has characters of its own and can't be equal merely by
    // sharing a literal.
    const String text = String(u"pen.") + u"stem";
    EXPECT_TRUE(StyleId(text) == StyleIds::PenStem);
    EXPECT_FALSE(StyleId(u"Pen.stem") == StyleIds::PenStem);
    EXPECT_TRUE(StyleId(u"text.staff.user.0000004") == StyleId(u"text.staff.user.0000004"));
    EXPECT_FALSE(StyleId(String()).IsSet());
    EXPECT_TRUE(StyleId(u"line.staff.plain") < StyleId(u"line.staff.plain.x"));
    EXPECT_TRUE(StyleIds::LineStaffSlurDown < StyleIds::LineStaffSlurUp);
}

TEST(StyleId, ComponentsTellCategoryAndNumber) {
    // The number counts only if its component is all digits: 12a gives 0, though the category
    // still ends before "user".
    const struct {
        const WChar* id;
        const WChar* category;
        int userNumber;
    } cases[] = {
        {u"text.staff.user.0000012", u"text.staff", 12},
        {u"user.0000003", u"", 3},
        {u"text.staff.user.7", u"text.staff", 7},
        {u"line.staff.slur.up", u"line.staff.slur.up", 0},
        {u"text.staff.user.", u"text.staff", 0},
        {u"text.staff.user.12a", u"text.staff", 0},
        {u"line.staff.user", u"line.staff", 0},
        {u"a.b.user.0000001.c", u"a.b", 1},
        {u"a.b.", u"a.b", 0},
        {u"stafftype.pitched.5", u"stafftype.pitched.5", 0},
    };
    for (const auto& c : cases) {
        const StyleId id{String(c.id)};
        EXPECT_TRUE(id.GetCategory() == c.category) << testing::PrintToString(id.Text());
        EXPECT_EQ(id.GetUserNumber(), c.userNumber) << testing::PrintToString(id.Text());
    }
    EXPECT_TRUE(UserIdSuffix(12) == u"user.0000012");
    // Seven digits are the least, so an eighth isn't cut off.
    EXPECT_TRUE(UserIdSuffix(12345678) == u"user.12345678");
}

TEST(StyleId, ListsHoldEveryPredefinedEntryOfTheirKind) {
    // A predefined entry that is added or removed changes these counts.
    EXPECT_EQ(StyleIds::Pens().size(), 32u);
    EXPECT_EQ(StyleIds::Clefs().size(), 25u);
    EXPECT_EQ(StyleIds::SystemLines().size(), 34u);
    EXPECT_EQ(StyleIds::StaveLines().size(), 91u);
    EXPECT_EQ(StyleIds::TextStyles().size(), 67u);
    EXPECT_TRUE(StyleIds::SwingPatterns()[15] == StyleIds::SwingFunk);
    EXPECT_TRUE(StyleIds::Clefs()[24] == StyleIds::ClefTabSmallTaller);
}

} // namespace
