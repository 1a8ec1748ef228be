/*
 * Checks the way from print settings to paper: page ranges, the table of paper sizes, the stored
 * form of the settings, and the sheet that a format and scale call for. Sizes are in millimetres,
 * width before length, so a width above the length means landscape. SheetContent joins the
 * settings with a page size and says which paper it needs or whether it has room on a given one.
 */
#include "document/page_range.h"
#include "document/paper_sizes.h"
#include "document/print_settings.h"
#include "document/printed_sheet.h"
#include "document/printer_paper.h"
#include "document/score.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"

#include <gtest/gtest.h>

namespace {

TEST(PageRange, GivesTheIntervalsOfItsItems) {
    // The ranges are walked within pages 1 to 10, and an open end takes the limit. "12" gives 12
    // to 10, an empty interval, yet counts as valid. A comma at the end is allowed, an empty item
    // between two commas is not.
    const struct {
        const WChar* range;
        std::vector<std::pair<int, int>> pages; // empty: not valid
    } cases[] = {
        {u"", {{1, 10}}},   {u"4", {{4, 4}}},    {u"-3", {{1, 3}}},
        {u"8-", {{8, 10}}}, {u"12", {{12, 10}}}, {u" 1 - 3 , 5, ", {{1, 3}, {5, 5}}},
        {u"1-3-5", {}},     {u"1;3", {}},        {u"1,,3", {}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(IsValidPageRange(c.range), !c.pages.empty());
        // A range that is not valid is never handed to the iterator.
        if (c.pages.empty()) continue;
        std::vector<std::pair<int, int>> pages;
        PageRangeIterator walk(c.range, 1, 10);
        for (PageInterval interval; walk.Next(interval);)
            pages.emplace_back(interval.first, interval.last);
        EXPECT_EQ(pages, c.pages);
    }
}

TEST(PaperSizes, AreFoundByCodeAndBySize) {
    bool landscape = false;
    EXPECT_EQ(PaperSizeTable::FindCode(9), 4);
    EXPECT_EQ(PaperSizeTable::PaperCodeFor(297, 210, landscape), 9);
    EXPECT_TRUE(landscape);
    // No paper measures 100 by 100, so Letter is the answer. The flag is still true from the call
    // before and must be set back to false.
    EXPECT_EQ(PaperSizeTable::PaperCodeFor(100, 100, landscape), PaperSizeTable::kLetterCode);
    EXPECT_FALSE(landscape);
}

// Its width and length, as files keep them.
std::pair<int, int> GetStoredPaper(const PrintSettings& settings) {
    ScoreOutMemory out;
    settings.Serialize(out);
    ScoreInStream in(out.Finish());
    constexpr int fieldsBefore = 4;
    // Skips what Serialize writes ahead of the paper size. The number and width of these fields
    // must match it, or the two values read next are wrong.
    for (int i = 0; i < fieldsBefore; ++i)
        in.ReadInt32();
    const int width = in.ReadInt16();
    return {width, in.ReadInt16()};
}

TEST(PrintSettings, PaperFollowsTheTable) {
    PrintSettings settings;
    // New settings start with A4 in landscape.
    EXPECT_EQ(GetStoredPaper(settings), std::pair(297, 210));
    settings.SetLandscape(false);
    settings.SetPaperSize(PaperSizeTable::kLetterCode);
    // Letter measures 215.9 by 279.4 mm; the file keeps whole millimetres, rounded down.
    EXPECT_EQ(GetStoredPaper(settings), std::pair(215, 279));
    // A code that the table lacks leaves the paper as it was, and a range that is not valid leaves
    // all pages chosen.
    settings.SetPaperSize(4711);
    EXPECT_EQ(GetStoredPaper(settings), std::pair(215, 279));
    EXPECT_FALSE(settings.SetRange(u"1;2"));
    EXPECT_TRUE(settings.IsAllPages());
}

TEST(PrintSettings, PaperLiesAsThePageDoes) {
    Score score;
    // Both cases use the same score, so the second also has to turn the paper back from landscape.
    for (const auto& [width, length] : {std::pair(297, 210), std::pair(210, 297)}) {
        SetPrinterPaper(score, kFullScore, static_cast<float>(width), static_cast<float>(length));
        EXPECT_EQ(GetStoredPaper(score.GetPrintSettings(kFullScore)), std::pair(width, length));
    }
}

TEST(PrintSettings, SheetsAreAsLargeAsWhatLiesOnThem) {
    using Format = PrintSettings::Format;
    // The page is 210 by 297. Crop marks add 5 on every side, which gives 220 by 307. A single
    // page at 50 percent still asks for its full size, at 200 for twice that. A booklet lays two
    // pages side by side, 420 by 297; at 70 percent they take 294 by 207.9 and fit on 297 by 210.
    const struct {
        Format format;
        int scale; // 0: fitted
        bool hasMarks;
        int width, length;
    } cases[] = {
        {Format::Single, 100, false, 210, 297},  {Format::Single, 50, false, 210, 297},
        {Format::Single, 200, false, 420, 594},  {Format::Single, 100, true, 220, 307},
        {Format::Booklet, 100, false, 420, 297}, {Format::Booklet, 70, false, 297, 210},
        {Format::Booklet, 0, true, 297, 210},    {Format::TwoUp, 200, false, 840, 594},
    };
    for (const auto& each : cases) {
        PrintSettings settings;
        settings.format = each.format;
        settings.scale = each.scale;
        settings.SetFitsToPaper(each.scale == 0);
        settings.cropMarks = each.hasMarks;
        const SheetSize paper = SheetContent(settings, {210, 297, 5}).GetPaper();
        // The pointer difference gives the index of the case that failed.
        EXPECT_FLOAT_EQ(paper.width, static_cast<float>(each.width)) << &each - cases;
        EXPECT_FLOAT_EQ(paper.length, static_cast<float>(each.length)) << &each - cases;
    }
}

TEST(PrintSettings, LargePagesHaveRoomOnSmallPaperWhenReduced) {
    // An A3 page on A4 paper: at 71 percent it takes 210.87 by 298.2, slightly more than 210 by
    // 297, and must still count as fitting. At 80 percent it is 237.6 wide and does not.
    const struct {
        int scale; // 0: fitted
        bool hasRoom;
    } cases[] = {{50, true}, {71, true}, {80, false}, {100, false}, {0, true}};
    for (const auto& each : cases) {
        PrintSettings settings;
        settings.scale = each.scale;
        settings.SetFitsToPaper(each.scale == 0);
        EXPECT_EQ(SheetContent(settings, {297, 420, 5}).HasRoomOn({210, 297}), each.hasRoom)
            << each.scale;
    }
}

TEST(PrintSettings, ForgetTheLastJobWhenRead) {
    PrintSettings written;
    written.copies = 3;
    written.cropMarks = true;
    written.nUpNumber = 3;
    written.platformData = {1, 2, 3};
    ASSERT_TRUE(written.SetRange(u"2-4"));
    ScoreOutMemory out;
    // Copies, range and pages per sheet belong to one job and are back at their defaults after
    // reading; crop marks and the platform's data stay.
    out.WriteRecord(written);
    ScoreInStream in(out.Finish());
    PrintSettings read;
    in.Record(nullptr, read);

    PrintSettings expected;
    expected.cropMarks = true;
    expected.platformData = {1, 2, 3};
    // Comparing the whole settings also shows a field that changed unasked.
    EXPECT_TRUE(read == expected);
}

} // namespace
