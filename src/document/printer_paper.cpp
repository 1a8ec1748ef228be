/*
 * Fits a copy of the part's print settings to its page and hands it back to the score; a square
 * page starts out as upright.
 */
#include "document/printer_paper.h"

#include "document/paper_sizes.h"
#include "document/score.h"

void SetPrinterPaper(Score& score, int32_t part, float width, float height) {
    PrintSettings settings = score.GetPrintSettings(part);
    bool isLandscape = width > height;
    const int code = PaperSizeTable::PaperCodeFor(width, height, isLandscape);
    settings.SetLandscape(isLandscape); // first: the size goes by it
    settings.SetPaperSize(code);
    score.SetPrintSettings(part, settings);
}
