/*
 * Gives a new score its house style and then its page, and sets the printer's paper to the same
 * size. The usual page comes from the table of paper sizes, by country.
 */
#include "document/import/page_setup.h"

#include "core/system/user_locale.h"
#include "document/paper_sizes.h"
#include "document/printer_paper.h"
#include "document/score.h"
#include "document/score_file.h"
#include "document/score_house_style.h"
#include "score/edit_context.h"
#include "score/music.h"

#include <utility>

namespace {

enum MarginType : uint8_t { kSame, kMirrored, kDifferent }; // of left and right pages

// The rules' own choice, unless the margins contradict it.
uint8_t ChooseMarginType(uint8_t present, const PageGeometry& page) {
    // Margins of 15 and 20 on the left page with 20 and 15 on the right are mirrored; with 10 and
    // 20 they are different. Equal pairs keep the present type.
    const std::pair left(page.left, page.right);
    const std::pair right(page.rightPageLeft, page.rightPageRight);
    const bool isMirrored = left == std::pair(right.second, right.first);
    if (left == right || present == kDifferent) return present;
    return isMirrored ? kMirrored : kDifferent;
}

} // namespace

PageGeometry GetUsualPage() {
    const int code = IsLetterPaperCountry() ? PaperSizeTable::kLetterCode : PaperSizeTable::kA4Code;
    const PaperSizeTable::Page paper = PaperSizeTable::Get(PaperSizeTable::FindCode(code), false);
    const auto& [left, right, top, bottom] = paper.margins;
    // Both pages get the same margins.
    return {paper.width, paper.height, left, right, left, right, top, bottom};
}

void PageSetup::Apply(Score& score, const EditContext& edit) const {
    if (houseStyle.IsSet()) {
        ScoreInFile stream(houseStyle);
        ImportHouseStyle(stream, score, GetStyleOfNewScore(), edit);
    }
    // The rules are read after the import, so that the margin type is judged by the new style.
    MusicOptions& rules = score.GetMusic().GetEngravingRules();
    rules.SetPageGeometry(page, ChooseMarginType(rules.GetMarginType(edit), page), edit);
    SetPrinterPaper(score, edit.part, page.width, page.height);
}
