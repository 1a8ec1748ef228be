/*
 * Answers questions about paper from one constant table: by row, by printer code or by size.
 * Searches run from the top and stop at the first match, so the order of the rows decides between
 * papers that share a code or a size. PaperCodeFor builds on FindRow, which builds on Get.
 */
#include "document/paper_sizes.h"

#include "texts/document.h"

#include <initializer_list>

namespace PaperSizeTable {

namespace {

struct Row {
    float width;
    float height;
    float margin;
    int code;
    int name;
};

// Row numbers are used outside as well: the custom row has to stay at kCustomRow. It repeats the
// size and code of A4 and comes after it, so searches by size or code find A4.
constexpr Row kRows[kCount] = {
    {215.9f, 279.4f, 15, 1, Texts::LetterPaper},
    {279.4f, 431.8f, 21, 3, Texts::TabloidPaper},
    {149, 210, 15, 11, Texts::A5Paper},
    {176, 250, 15, 13, Texts::B5Paper},
    {210, 297, 15, 9, Texts::A4Paper},
    {250, 353, 21, 12, Texts::B4Paper},
    {297, 420, 21, 8, Texts::A3Paper},
    {127, 177.8f, 15, 6, Texts::PartPaper},
    {139.7f, 215.9f, 15, 6, Texts::StatementPaper},
    {146.05f, 209.55f, 15, 1, Texts::HymnPaper},
    {171.45f, 266.7f, 15, 1, Texts::OctavoPaper},
    {184.15f, 266.7f, 15, 7, Texts::ExecutivePaper},
    {215, 275, 15, 15, Texts::QuartoPaper},
    {228.6f, 304.8f, 15, 3, Texts::ConcertPaper},
    {215.9f, 330.2f, 15, 14, Texts::FolioPaper},
    {215.9f, 355.6f, 15, 5, Texts::LegalPaper},
    {241.3f, 317.5f, 19, 16, Texts::SmallInchPaper},
    {254, 330.2f, 19, 16, Texts::LargeInchPaper},
    {210, 297, 15, 9, Texts::CustomPaper},
};

} // namespace

int FindCode(int paperCode) {
    for (int row = 0; row < kCount; ++row)
        if (kRows[row].code == paperCode) return row;
    return -1;
}

int CodeOf(int row) {
    return kRows[row].code;
}

int NameOf(int row) {
    return kRows[row].name;
}

Page Get(int row, bool landscape) {
    const Row& paper = kRows[row];
    const float margin = paper.margin;
    return {landscape ? paper.height : paper.width,
            landscape ? paper.width : paper.height,
            {margin, margin, margin, margin}};
}

int FindRow(float width, float height, bool exchanged) {
    for (int row = 0; row < kCount; ++row) {
        const Page page = Get(row, exchanged);
        // The comparison is exact, so a size that was rounded on its way here finds no row.
        if (page.width == width && page.height == height) return row;
    }
    return -1;
}

int PaperCodeFor(float width, float height, bool& landscape) {
    // Portrait is tried first. 297 by 210 is no row upright, but matches A4 when exchanged, which
    // gives code 9 and landscape.
    for (const bool exchanged : {false, true}) {
        const int row = FindRow(width, height, exchanged);
        if (row < 0) continue;
        landscape = exchanged;
        return kRows[row].code;
    }
    landscape = false;
    return kLetterCode;
}

} // namespace PaperSizeTable
