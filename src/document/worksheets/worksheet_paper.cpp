/*
 * Changes the page size and margins of a worksheet, either to the printer's paper or to the other
 * orientation. Both ways read the full score's page geometry, alter a copy and hand it to SetPage,
 * which stores it in the engraving rules and as the printer's paper, so that the two agree.
 */
#include "document/worksheets/worksheet_paper.h"

#include "document/paper_sizes.h"
#include "document/printer_paper.h"
#include "document/score.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/options/music_options.h"

#include <utility>

namespace {

// Millimetres: beside the music, above and below it.
struct Margins {
    float sides;
    float ends;
};
// Chosen so that the music gets nearly the same area: Letter leaves about 181 by 249 mm, upright
// A4 180 by 249.
constexpr Margins kLetterMargins{17.5F, 15};
constexpr Margins kOtherMargins{15, 24};

void SetPage(Score& score, const PageGeometry& page) {
    Music& music = score.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    const EditContext edit;
    rules.SetPageGeometry(page, rules.GetMarginType(kFullScore), edit);
    SetPrinterPaper(score, kFullScore, page.width, page.height);
    music.NotifyChanges(edit);
}

} // namespace

void SetWorksheetPaper(Score& score, int32_t paperCode) {
    using namespace PaperSizeTable;
    PageGeometry page = score.GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    bool isLandscape = false;
    const int code = PaperCodeFor(page.width, page.height, isLandscape);
    const int row = FindCode(paperCode);
    // An unknown paper code changes nothing either. The orientation found above is kept.
    if ((code != kA4Code && code != kLetterCode) || row < 0) return;
    const PaperSizeTable::Page paper = Get(row, isLandscape);
    const Margins& margins = paperCode == kLetterCode ? kLetterMargins : kOtherMargins;
    page = {paper.width,   paper.height,  margins.sides, margins.sides,
            margins.sides, margins.sides, margins.ends,  margins.ends};
    SetPage(score, page);
}

void SetWorksheetOrientation(Score& score, bool isLandscape) {
    PageGeometry page = score.GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    if (isLandscape == (page.width > page.height)) return;
    std::swap(page.width, page.height);
    // Margins turn with the page: 15 at the sides and 24 at the ends become 24 and 15.
    const float sides = page.left;
    page.left = page.right = page.rightPageLeft = page.rightPageRight = page.top;
    page.top = page.bottom = sides;
    SetPage(score, page);
}
