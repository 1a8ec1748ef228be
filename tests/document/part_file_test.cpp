// A part that is saved as a score of its own.
#include "core/files/disk_file.h"
#include "document/score.h"
#include "document/score_file.h"
#include "graphics/pixels.h"
#include "graphics/smoothing.h"
#include "layout/layout_source.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/clef.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int kHeight = 900; // pixels of a page

// Draws one page into a picture in memory, with the settings for print, so that two layouts can be
// compared dot by dot. The page is named by its index from 0.
std::vector<GuiColor> Draw(Score& score, const PartSelection& part, int index) {
    const LayoutSource source{score.GetMusic(), score.GetScoreOptions(), part};
    const int pageWidth = source.Rules().GetPageW(part);
    const int pageHeight = source.Rules().GetPageH(part);
    // Keeps the proportions of the page: A4 upright gives about 900 * 210 / 297 = 636 pixels.
    const int width = kHeight * pageWidth / pageHeight;
    PixelPicture picture(width, kHeight);
    MusicPainter painter{part, PrintPainting};
    painter.SetSurface(&picture);
    painter.SetTextQuality(SmoothsPaths | SmoothsLargeText | SmoothsAllText);
    painter.AttachMusic(&score.GetMusic());
    painter.SetViewport(width, kHeight, pageWidth, pageHeight);
    PagePainter(*score.GetPages().GetPage(part, index), painter).Draw();
    painter.SetSurface(nullptr);
    return picture.Pixels();
}

// Writes the part to memory and reads it back as a score of its own. The part has to be chosen
// before WriteDocument, which otherwise would not know which one to write. In the result the
// former part is the full score.
std::unique_ptr<Score> Extract(const Score& score, int32_t part) {
    ScoreOutMemory file;
    file.SetCurrentPartId(part);
    score.WriteDocument(file);
    ScoreInStream stream(file.Finish());
    return std::make_unique<Score>(stream);
}

std::unique_ptr<Score> Open(const String& name) {
    // The path is relative, so the tests have to run in the folder that holds "data".
    ScoreInFile in(DiskFile(u"data/Example Scores/" + name + u".vlm"));
    return std::make_unique<Score>(in);
}

// Compares each part, drawn within its score, with the score made from its file: first the staves,
// then the number of pages, then the pixels of every page.
void ExpectPartFilesLikeParts(Score& score) {
    const Music& music = score.GetMusic();
    for (const int32_t part : music.GetParts().GetPartsInScoreOrder()) {
        const PartSelection inScore(part);
        const int pages = score.GetPages().GetPageCount(inScore);
        const std::unique_ptr<Score> extracted = Extract(score, part);
        EXPECT_EQ(music.GetParts().GetPartStaves(part).size(),
                  extracted->GetMusic().Staves().size());
        // Ends the comparison here if the counts differ, since the loop below would ask for a page
        // that one side lacks.
        ASSERT_EQ(pages, extracted->GetPages().GetPageCount(PartSelection()));
        // Comparing inside EXPECT_TRUE keeps the pixels themselves out of the failure message.
        for (int i = 0; i < pages; ++i)
            EXPECT_TRUE(Draw(score, inScore, i) == Draw(*extracted, PartSelection(), i))
                << "part " << part << " page " << i;
    }
}

TEST(PartFile, LooksLikeThePart) {
    ExpectPartFilesLikeParts(*Open(u"String Quartet"));
    ExpectPartFilesLikeParts(*Open(u"Song"));
}

TEST(PartFile, KeepsWhatThePartTookOverAndLeftOut) {
    const std::unique_ptr<Score> score = Open(u"String Quartet");
    Music& music = score->GetMusic();
    const ScopedEdit edit(music, u"Edit");
    // A clef that the score shows but the cello part leaves out, so the file of the part must do
    // without it too.
    const auto clef = std::make_shared<Clef>(
        music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefTenor), 0);
    clef->SetPartClefFlag(true, BarEditContext(edit, 2));
    music.GetStaveAt(3).GetBarAt(2)->AddItem(clef);
    // The clef was put straight into its bar, so the stave is told separately that its states from
    // bar 2 on are out of date.
    music.GetStaveAt(3).InvalidateStates(2);
    // The break is set for the score. Whatever a part makes of it, the file must turn its pages at
    // the same places.
    music.GetScoreBar(3).SetBreakType(BarBreak::EndOfPage, edit);
    // The cello is the last part in score order, and its stave is the one with index 3 used above.
    const int32_t cello = music.GetParts().GetPartsInScoreOrder().back();
    EXPECT_FALSE(clef->IsEnabledInPart(PartSelection(cello), music.GetEngravingRules(), 2));
    ExpectPartFilesLikeParts(*score);
}

} // namespace
