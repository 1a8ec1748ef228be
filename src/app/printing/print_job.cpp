/*
 * Prints the full score or one part, sheet by sheet. Run chooses the paper, writes it to the
 * printer's settings, has Plan lay out the sheets and sends each through PrintSheet and PrintPage.
 * Plan also sets firstPage_, which PrintSheet needs to find its pages, so it has to come first.
 * Positions are in page units: a smaller print is made by measuring the sheet as larger, while the
 * page keeps its size.
 */
#include "app/printing/print_job.h"

#include "app/printing/print_footer.h"
#include "document/print_settings.h"
#include "document/score.h"
#include "graphics/printing/device_print_settings.h"
#include "graphics/printing/print_setup.h"
#include "graphics/printing/print_surface.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Crop marks, in page units outside the page.
constexpr int kMarkStart = 20;
constexpr int kMarkEnd = 80;
constexpr float kSmallestScale = 0.1F;

int TenthsOfMillimetre(float millimetres) {
    return static_cast<int>(std::lround(millimetres * 10));
}

const PenStyle* CropMarkPen(const Music& music) {
    return music.GetHouseStyle().PenStyles().Find(StyleIds::PenPrintmarks);
}

} // namespace

std::vector<PrintedSheet> PrintJob::Plan(const PrintSettings& settings) {
    PageLayouts& pages = score_.GetPages();
    const PartSelection part(part_);
    const Page* const first = pages.GetPage(part, 0);
    if (!first) return {};
    firstPage_ = first->GetPageNumber();
    // With a first page number of 5 and 3 pages, the range is 5 to 7.
    return PlanSheets(settings, firstPage_, firstPage_ + pages.GetPageCount(part) - 1);
}

bool PrintJob::HasPages(const PrintSettings& settings) {
    return !Plan(settings).empty();
}

bool PrintJob::Run(const PrintSettings& settings, const String& documentName,
                   const String& output) {
    PrintSetup setup;
    GetApplicationPrintSetup(setup);
    const SheetContent content = GetContent(settings);
    const SheetSize paper = content.ChoosePaper(setup);
    DevicePrintSettings device;
    device.paperWidth = TenthsOfMillimetre(paper.width);
    device.paperLength = TenthsOfMillimetre(paper.length);
    device.isTwoSided = settings.isTwoSided;
    PrintSettings planned = settings;
    if (!setup.IsPdfPrinter()) { // its paper can be turned, and it begins each copy on a new sheet
        device.hasOrientation = true;
        device.isLandscape = content.GetPaper().width > content.GetPaper().length;
        // The copies are moved to the device, not duplicated: 3 go to the printer and 1 stays in
        // the plan. If both had 3, 9 could come out. A number below 1 becomes 1.
        device.copies = std::max<int>(std::exchange(planned.copies, 1), 1);
        device.collates = settings.collate;
    } else {
        planned.isTwoSided = false;
    }
    const std::vector<PrintedSheet> sheets = Plan(planned);
    // No document has been started yet, so a plan without sheets leaves nothing behind at the
    // printer.
    if (sheets.empty()) return false;
    // Has to come before the surface, which is made from this setup.
    setup.WriteDeviceSettings(device, {});

    PrintSurface surface(setup);
    surface.SetDocumentName(documentName);
    if (output.IsNotEmpty()) surface.SetOutput(output);
    for (const PrintedSheet& sheet : sheets)
        if (!PrintSheet(sheet, settings, surface)) return false;
    return surface.EndDoc();
}

bool PrintJob::PrintSheet(const PrintedSheet& sheet, const PrintSettings& settings,
                          PrintSurface& surface) {
    if (!surface.StartPage()) return false;
    surface.AttachDC(surface.GetDC()); // the painter of the last sheet let it go
    Music& music = score_.GetMusic();
    // The sheet is measured twice: at scale 1 to find the scale, then at that scale to place the
    // pages.
    const float scale = GetScale(settings, MeasureSheet(surface, 1));
    const Sheet paper = MeasureSheet(surface, scale);

    uint32_t flags = settings.usesViewOptions ? PrintPaintingWithViewOptions : PrintPainting;
    if (settings.usesColours) flags |= PaintsOwnColours;
    MusicPainter painter(PartSelection(part_), flags, options_);
    painter.SetSurface(&surface);
    painter.AttachMusic(&music);
    painter.SetTimes(&times_);
    painter.SetViewport(paper.pixels.cx, paper.pixels.cy, paper.width, paper.height);
    // Page numbers count from firstPage_, indices from 0: in a score that starts at 5, page 7 has
    // index 2. A number without a page leaves its place empty.
    for (const PrintedPage& printed : sheet)
        if (const Page* const page =
                score_.GetPages().GetPage(PartSelection(part_), printed.number - firstPage_))
            PrintPage(*page, printed.side, settings, paper, painter);
    painter.SetSurface(nullptr);
    return surface.EndPage();
}

void PrintJob::PrintPage(const Page& page, SheetSide side, const PrintSettings& settings,
                         const Sheet& paper, MusicPainter& painter) {
    const Extent size = GetPageExtent();
    // Two pages meet in the middle of the sheet, one alone is centred. With a sheet of 2400 and
    // pages of 1000, x is 200 for the left one, 1200 for the right one and 700 for a single one.
    const int x = side == SheetSide::Left    ? paper.width / 2 - size.width
                  : side == SheetSide::Right ? paper.width / 2
                                             : (paper.width - size.width) / 2;
    painter.SetOrigin(x, (paper.height - size.height) / 2);
    PagePainter(page, painter).Draw();
    if (settings.cropMarks) DrawCropMarks(painter);
    if (settings.border) DrawBorder(painter);
    // The footer is measured from the lower edge of the sheet, not of the page, as paper.bottom is
    // the strip there that the printer can't reach.
    painter.SetOrigin(x, 0);
    PrintFooter::Draw(score_, settings, paper.bottom, painter);
}

void PrintJob::DrawCropMarks(MusicPainter& painter) const {
    const PenStyle* const pen = CropMarkPen(score_.GetMusic());
    const Extent size = GetPageExtent();
    for (const int x : {0, size.width}) {
        for (const int y : {0, size.height}) {
            // Away from the page on both axes: at the corner 0, 0 the lines run from -20 to -80,
            // which leaves a gap between page and mark.
            const int outwardsX = x == 0 ? -1 : 1;
            const int outwardsY = y == 0 ? -1 : 1;
            painter.DrawStyledLine({}, pen, {x + outwardsX * kMarkStart, y},
                                   {x + outwardsX * kMarkEnd, y});
            painter.DrawStyledLine({}, pen, {x, y + outwardsY * kMarkStart},
                                   {x, y + outwardsY * kMarkEnd});
        }
    }
}

void PrintJob::DrawBorder(MusicPainter& painter) const {
    const PenStyle* const pen = CropMarkPen(score_.GetMusic());
    const Extent size = GetPageExtent();
    // The first corner stands again at the end, so that four lines close the frame.
    const PagePoint corners[] = {
        {0, 0}, {size.width, 0}, {size.width, size.height}, {0, size.height}, {0, 0}};
    for (int i = 0; i < 4; ++i)
        painter.DrawStyledLine({}, pen, corners[i], corners[i + 1]);
}

SheetContent PrintJob::GetContent(const PrintSettings& settings) const {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    return {settings, GetPrintedPageSize(rules, part_)};
}

float PrintJob::GetUnitsPerMm() const {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    // Taken from the width but used for heights as well, so a unit has to be equally long both
    // ways.
    return static_cast<float>(rules.GetPageW(part_)) / rules.GetPageWmm(part_);
}

PrintJob::Extent PrintJob::GetPageExtent() const {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    return {rules.GetPageW(part_), rules.GetPageH(part_)};
}

PrintJob::Sheet PrintJob::MeasureSheet(PrintSurface& surface, float scale) const {
    double millimetresX = 0;
    double millimetresY = 0;
    int width = 0;
    int height = 0;
    surface.GetPixelSize(millimetresX, millimetresY, width, height);
    // At scale 0.5, a millimetre of paper holds twice as many units, so a page of unchanged size
    // covers half the length.
    const double unitsPerMm = GetUnitsPerMm() / scale;
    const PaperGeometry paper = surface.GetPaperGeometry();
    const double across = width * millimetresX * unitsPerMm,
                 down = height * millimetresY * unitsPerMm;
    // Brings a margin from the units of the paper geometry to page units by its share of the
    // whole; max avoids a division by 0.
    const auto share = [](double length, int part, int whole) {
        return static_cast<int>(std::lround(length * part / std::max(whole, 1)));
    };
    return {.width = static_cast<int>(std::lround(across)),
            .height = static_cast<int>(std::lround(down)),
            .left = share(across, paper.leftOffset, paper.width),
            .top = share(down, -paper.topOffset, paper.height),
            .right = share(across, paper.rightMargin, paper.width),
            .bottom = share(down, paper.bottomMargin, paper.height),
            .pixels = {width, height}};
}

float PrintJob::GetScale(const PrintSettings& settings, const Sheet& paper) const {
    const SheetContent content = GetContent(settings);
    const float unitsPerMm = GetUnitsPerMm();
    // Back to millimetres, which is right only for a sheet measured at scale 1, as PrintSheet
    // passes it.
    const SheetSize sheet{static_cast<float>(paper.width) / unitsPerMm,
                          static_cast<float>(paper.height) / unitsPerMm};
    const float whole = content.GetMostScale(sheet);
    if (settings.FitsToPaper()) {
        const int across = settings.format == PrintSettings::Format::Single ? 1 : 2;
        const float fitting = GetScaleOfMusic(across, paper);
        // Two pages side by side, or crop marks, which lie outside the page, are held to the scale
        // at which the whole content fits.
        const bool hasMargins = across == 1 && !settings.cropMarks; // that may get lost
        return hasMargins ? fitting : std::min(fitting, whole);
    }
    // Rather small than cut off, where the printer has no paper of that size.
    return content.HasRoomOn(sheet) ? std::max(settings.scale / 100.0F, kSmallestScale) : whole;
}

// The largest one at which the printer reaches all that lies within the margins of the pages.
float PrintJob::GetScaleOfMusic(int pagesAcross, const Sheet& paper) const {
    constexpr float kReserve = 0.02F;
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    const Extent size = GetPageExtent();
    const auto fit = [](int sheet, int unreached, int pages, int margin) {
        // Measured from the middle, where the pages are centred: half a sheet of 500 with 140 out
        // of reach leaves 360, half a page of 500 with a margin of 100 needs 400, and the scale is
        // 0.9.
        return (sheet / 2.0F - unreached) / std::max(pages / 2.0F - margin, 1.0F);
    };
    const int width = size.width * pagesAcross;
    // The smaller margin of left and right pages counts, as music reaches farther out there; so
    // one scale suits both.
    const int left = std::min(rules.GetPageLMargin(part_), rules.GetRightPageLMargin(part_));
    const int right = std::min(rules.GetPageRMargin(part_), rules.GetRightPageRMargin(part_));
    const float scale = std::min(
        {fit(paper.width, paper.left, width, left), fit(paper.width, paper.right, width, right),
         fit(paper.height, paper.top, size.height, rules.GetPageTMargin(part_)),
         fit(paper.height, paper.bottom, size.height, rules.GetPageBMargin(part_))});
    // Never enlarges: 1.15 becomes 1. Less is reduced a little more, 0.9 to 0.88, and a result of
    // 0.1 or below is given up for full size.
    return scale >= 1 || scale <= kSmallestScale ? 1 : scale - kReserve;
}
