/*
 * Prints every page of a score or part in order, on paper of the page's own size, without settings
 * for scale or choice of pages. Print sets the paper, names the document and calls PrintPage
 * between StartPage and EndPage. The first of these steps to fail ends it with false; otherwise
 * EndDoc decides the result.
 */
#include "app/printing/score_printer.h"

#include "document/score.h"
#include "graphics/printing/device_print_settings.h"
#include "graphics/printing/print_setup.h"
#include "graphics/printing/print_surface.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"

#include <cmath>

namespace {

// Rounded, since a float such as 215.9 times 10 may fall just short of 2159 and would be cut to
// 2158.
int TenthsOfMillimetre(float millimetres) {
    return static_cast<int>(std::lround(millimetres * 10));
}

} // namespace

bool ScorePrinter::Print(const String& documentName) {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    DevicePrintSettings settings;
    settings.paperWidth = TenthsOfMillimetre(rules.GetPageWmm(part_));
    settings.paperLength = TenthsOfMillimetre(rules.GetPageHmm(part_));
    PrintSetup setup;
    // The surface is made from this setup, so the paper size has to be in it first.
    setup.WriteDeviceSettings(settings, {});

    PrintSurface surface(setup);
    surface.SetDocumentName(documentName);
    PageLayouts& pages = score_.GetPages();
    const PartSelection part(part_);
    for (int i = 0; const Page* page = pages.GetPage(part, i); ++i) {
        if (!surface.StartPage()) return false;
        PrintPage(*page, surface);
        if (!surface.EndPage()) return false;
    }
    return surface.EndDoc();
}

void ScorePrinter::PrintPage(const Page& page, PrintSurface& surface) {
    Music& music = score_.GetMusic();
    const MusicOptions& rules = music.GetEngravingRules();
    double millimetresX = 0;
    double millimetresY = 0;
    int width = 0;
    int height = 0;
    surface.GetPixelSize(millimetresX, millimetresY, width, height);

    MusicPainter painter(PartSelection(part_), PrintPainting);
    painter.SetSurface(&surface);
    painter.AttachMusic(&music);
    // Spreads the page, in page units, over all the pixels of the surface; the millimetres are not
    // needed for that.
    painter.SetViewport(width, height, rules.GetPageW(part_), rules.GetPageH(part_));
    PagePainter(page, painter).Draw();
    painter.SetSurface(nullptr);
}
