#include "document/printer_paper.h"

#include "document/paper_sizes.h"
#include "document/score.h"

void SetPrinterPaper(Score& score, int32_t part, float width, float height) {
    PrintSettings settings = score.GetPrintSettings(part);
    bool isLandscape = width > height;
    settings.SetPaperSize(PaperSizeTable::PaperCodeFor(width, height, isLandscape));
    settings.SetLandscape(isLandscape);
    score.SetPrintSettings(part, settings);
}
