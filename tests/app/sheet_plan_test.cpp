/*
 * Turns print settings and a span of pages into a list of sheets and compares it, written as a
 * short text, with the expected one. A word of that text is one printed side, with its page
 * numbers and the half on which each page stands. The cases go from single settings, such as
 * ranges and formats, to those that act together: copies, two-sided printing and the last page
 * first.
 */
#include "app/printing/sheet_plan.h"
#include "document/print_settings.h"

#include <gtest/gtest.h>

namespace {

// "2l3r 4l5r": the sheets, with the pages on each.
std::string Plan(const PrintSettings& settings, int firstPage, int lastPage) {
    std::string text;
    for (const PrintedSheet& sheet : PlanSheets(settings, firstPage, lastPage)) {
        if (!text.empty()) text += ' ';
        // An empty side needs a sign of its own, or it could not be seen in the text that the
        // blank paper is planned.
        if (sheet.empty()) text += '-';
        for (const PrintedPage& page : sheet) {
            text += std::to_string(page.number);
            if (page.side != SheetSide::Middle) text += page.side == SheetSide::Left ? 'l' : 'r';
        }
    }
    return text;
}

TEST(SheetPlan, LaysPagesOut) {
    using Format = PrintSettings::Format;
    using SubRange = PrintSettings::SubRange;
    struct Case {
        Format format;
        const WChar* range;
        SubRange subRange;
        int lastPage;
        const char* sheets;
    };
    // In a booklet of 8 the two numbers on a side add up to 9: 8 and 1, 2 and 7. Five pages are
    // laid out as eight too, so 1, 2 and 3 stand alone and 4 meets 5. Choosing page 7 brings its
    // whole side, 2l7r. Range ends beyond the score are cut to its pages: 2147483647-2 gives 3 2.
    const Case cases[] = {
        {Format::Single, u"", SubRange::All, 3, "1 2 3"},
        {Format::Single, u"3-1", SubRange::All, 3, "3 2 1"},
        {Format::Single, u"1, 3-", SubRange::All, 4, "1 3 4"},
        {Format::Single, u"5", SubRange::All, 3, ""},
        {Format::Single, u"0, 2", SubRange::All, 3, "2"},
        {Format::Single, u"2147483647-2", SubRange::All, 3, "3 2"},
        {Format::Single, u"2-0", SubRange::All, 3, "2 1"},
        {Format::Single, u"", SubRange::Even, 1, ""},
        {Format::Spreads, u"", SubRange::All, 5, "1r 2l3r 4l5r"},
        {Format::Spreads, u"", SubRange::All, 4, "1r 2l3r 4l"},
        {Format::TwoUp, u"", SubRange::All, 3, "1l2r 3l"},
        {Format::TwoUp, u"3, 4", SubRange::All, 4, "3l4r"},
        {Format::Booklet, u"", SubRange::All, 5, "1r 2l 3r 4l5r"},
        {Format::Booklet, u"", SubRange::All, 8, "8l1r 2l7r 6l3r 4l5r"},
        {Format::Booklet, u"", SubRange::Odd, 8, "8l1r 6l3r"},
        {Format::Booklet, u"7", SubRange::All, 8, "2l7r"},
    };
    for (const Case& each : cases) {
        PrintSettings settings;
        settings.format = each.format;
        // Booklets have a setting of their own for odd and even, so both are set and the format
        // decides which one counts.
        settings.normalSubRange = settings.bookletSubRange = each.subRange;
        if (*each.range) {
            ASSERT_TRUE(settings.SetRange(each.range));
            // The range takes effect only when not all pages are wanted. Cases with an empty range
            // keep the settings as they are made.
            settings.SetAllPages(false);
        }
        EXPECT_EQ(Plan(settings, 1, each.lastPage), each.sheets);
    }
}

TEST(SheetPlan, RepeatsSheetsOrTheWholeRun) {
    PrintSettings settings;
    settings.copies = 2;
    EXPECT_EQ(Plan(settings, 1, 2), "1 1 2 2");
    settings.collate = true;
    EXPECT_EQ(Plan(settings, 1, 2), "1 2 1 2");
    // The order is turned round within each copy, not over both together.
    settings.isLastPageFirst = true;
    EXPECT_EQ(Plan(settings, 1, 2), "2 1 2 1");
}

// "-" is an empty side.
TEST(SheetPlan, EvenPagesStandOnTheLeftAlsoWhenTheyComeFirst) {
    PrintSettings settings;
    EXPECT_EQ(Plan(settings, 2, 4), "2 3 4");
    settings.isTwoSided = true;
    // Page 2 belongs on a back, so an empty front goes before it.
    EXPECT_EQ(Plan(settings, 2, 4), "- 2 3 4");
    settings.format = PrintSettings::Format::Booklet;
    EXPECT_EQ(Plan(settings, 2, 4), "4l 2l3r");
    // Five pages that begin with 2 need the places 1 to 8. Places 8 and 1 are both empty, which
    // gives the "-"; 7 is missing beside 2. Choosing the odd sides below leaves the first and the
    // third.
    EXPECT_EQ(Plan(settings, 2, 6), "- 2l 6l3r 4l5r");
    settings.bookletSubRange = PrintSettings::SubRange::Odd; // turned over by hand
    EXPECT_EQ(Plan(settings, 2, 6), "- 6l3r");

    // A chosen range begins on a front.
    settings = PrintSettings();
    settings.isTwoSided = true;
    ASSERT_TRUE(settings.SetRange(u"2-3"));
    settings.SetAllPages(false);
    EXPECT_EQ(Plan(settings, 2, 4), "2 3");
}

TEST(SheetPlan, TheLastPageComesFirstWithItsOwnBack) {
    PrintSettings settings;
    settings.isLastPageFirst = settings.isTwoSided = true;
    EXPECT_EQ(Plan(settings, 1, 1), "1");
    EXPECT_EQ(Plan(settings, 1, 4), "3 4 1 2");
    // The sheet with page 5 comes first, and its back must stay empty or page 3 would be printed
    // there. A single page gets no such back, as nothing follows it.
    EXPECT_EQ(Plan(settings, 1, 5), "5 - 3 4 1 2");
    settings.format = PrintSettings::Format::Booklet;
    // The inner sheet comes before the outer one, each with its front first.
    EXPECT_EQ(Plan(settings, 1, 8), "6l3r 4l5r 8l1r 2l7r");
}

} // namespace
