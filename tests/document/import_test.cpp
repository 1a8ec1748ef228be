/*
 * Checks how scores are made for import and read by the import filters. MakeScoreForImport turns a
 * PageSetup into the margins, page size and print settings of a new score. The importer gets a
 * file that the test has written itself in text form, first whole and then cut short. The last
 * test changes the locale of the process and puts it back.
 */
#include "document/filters/intermediate_file_importer.h"
#include "document/import/imported_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "support/real_texts.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>

namespace {

constexpr int kMirrored = 1;
constexpr int kDifferent = 2;

TEST(PageSetup, MarginsTellHowPagesFollowEachOther) {
    // Equal margins on both pages give type 0. With 20 and 10 on the left page, 10 and 20 on the
    // right one mirror them; 15 and 15 do neither, so the pages are different.
    const struct {
        float margins[4]; // left and right page: left, right
        int type;
    } cases[] = {
        {{20, 20, 20, 20}, 0}, {{20, 10, 10, 20}, kMirrored}, {{20, 10, 15, 15}, kDifferent}};
    for (const auto& each : cases) {
        PageSetup setup;
        setup.page.left = each.margins[0];
        setup.page.right = each.margins[1];
        setup.page.rightPageLeft = each.margins[2];
        setup.page.rightPageRight = each.margins[3];
        setup.page.width = 250;
        const std::unique_ptr<Score> score = MakeScoreForImport(setup, {});
        const MusicOptions& rules = score->GetMusic().GetEngravingRules();
        EXPECT_EQ(rules.GetMarginType(kFullScore), each.type);
        EXPECT_EQ(rules.GetPageWmm(kFullScore), 250);
    }
}

TEST(PageSetup, PrintersTakeThePaperOfThePage) {
    PageSetup setup;
    setup.page.width = 420;
    setup.page.height = 297;
    const std::unique_ptr<Score> score = MakeScoreForImport(setup, {});
    // A page of 420 by 297 mm is A3 on its side: the code names the paper, and its direction is
    // told separately.
    constexpr int a3Code = 8;
    EXPECT_EQ(score->GetPrintSettings(kFullScore).GetPaperSize(), a3Code);
    EXPECT_TRUE(score->GetPrintSettings(kFullScore).IsLandscape());
}

TEST(IntermediateFileImporter, ReadsTheTextFormAndLeavesItsFileAlone) {
    const RealTexts texts;
    const std::string path = std::filesystem::temp_directory_path() / "import_test.vmf";
    const DiskFile file(String::FromUtf8(path.c_str()));
    {
        const std::unique_ptr<Score> score = MakeScoreForImport({}, {});
        score->GetMusic().AddBars(1, 6, 768, EditContext());
        ScoreOutForm form;
        form.text = true;
        ScoreOutFile out(file, form);
        score->WriteDocument(out);
        // Closed before the import, so that the whole file is on the disk when it is read.
        out.Close();
    }
    ImportFilterList filters;
    filters.push_back(std::make_unique<IntermediateFileImporter>());
    ImportRequest request;
    request.file = file;
    const std::unique_ptr<Score> read = ImportScore(filters, request);
    ASSERT_TRUE(read);
    // The one bar of a new score and the six that were added.
    EXPECT_EQ(read->GetMusic().GetNumBars(), 7);
    EXPECT_FALSE(request.file.IsSet());

    struct : ImportHost {
        void ShowMessage(const String& text) override { message = text; }
        String message;
    } host;
    // Cut off after 300 bytes, the file can't be read to its end: the import must give no score
    // and name the file in its message.
    std::filesystem::resize_file(path, 300);
    // The import that succeeded has emptied this, so it must be set again.
    request.file = file;
    request.host = &host;
    EXPECT_FALSE(ImportScore(filters, request));
    EXPECT_TRUE(host.message.Contains(file.GetName()));
    std::filesystem::remove(path);
}

TEST(PageSetup, BeginsWithThePaperOfTheCountry) {
    const char* const before = getenv("LC_ALL");
    // Copied because setenv may make the pointer from getenv invalid; later that pointer is just
    // compared with null.
    const std::string kept = before ? before : "";
    setenv("LC_ALL", "en_US.UTF-8", 1);
    // US Letter is 215.9 mm wide, and A4, expected below, is 297 mm high.
    EXPECT_EQ(PageSetup().page.width, 215.9F);
    setenv("LC_ALL", "de_DE.UTF-8", 1);
    EXPECT_EQ(PageSetup().page.height, 297);
    if (before)
        setenv("LC_ALL", kept.c_str(), 1);
    else
        unsetenv("LC_ALL");
}

} // namespace
