/*
 * Turns a DEVMODE into the measures of a page and, for a system printer, into the options of its
 * job. OpenPrinterDC picks a paper the printer has, writes its size into a copy of the mode, has
 * MeasuresOf work out the sheet and then takes off the margins. The file printer uses the whole
 * sheet of the mode as it is. Lengths are tenths of a millimetre until ToPixels.
 */
#include "platform/printing/printer_device.h"

#include "platform/printing/paper_choice.h"
#include "platform/printing/system_printers.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace platform {
namespace {

constexpr Paper kPapers[] = {
    {1, 2159, 2794, u"Letter"},    {3, 2794, 4318, u"Tabloid"},   {5, 2159, 3556, u"Legal"},
    {6, 1397, 2159, u"Statement"}, {7, 1842, 2667, u"Executive"}, {8, 2970, 4200, u"A3"},
    {9, 2100, 2970, u"A4"},        {11, 1480, 2100, u"A5"},       {12, 2500, 3530, u"B4"},
    {13, 1760, 2500, u"B5"},       {14, 2159, 3302, u"Folio"},    {15, 2150, 2750, u"Quarto"},
    {16, 2540, 3556, u"10 x 14"},
};
// Must be a code in kPapers: FindPaper falls back on it and doesn't check that it was found.
constexpr WORD kDefaultPaper = 9;

// An inch has 254 tenths. A4 is 2100 wide: 2100 * 1200 / 254 = 9921.26, so 9921 pixels.
int ToPixels(int tenths) {
    return static_cast<int>(std::lround(tenths * PdfPrinter::kDpi / 254.0));
}

const Paper& FindPaper(int code) {
    const auto find = [](int wanted) {
        return std::find_if(std::begin(kPapers), std::end(kPapers),
                            [wanted](const Paper& paper) { return paper.code == wanted; });
    };
    const auto found = find(code);
    return found != std::end(kPapers) ? *found : *find(kDefaultPaper);
}

// Without a size it is what usually lies in the printer.
std::string TakePaper(const std::vector<SystemPaper>& papers, DEVMODE& mode) {
    constexpr DWORD kHasSize = DM_PAPERWIDTH | DM_PAPERLENGTH;
    // The mode stays as it is, so the page follows its paper code, and no paper is named to the
    // printer.
    if (papers.empty()) return {};
    const SystemPaper& paper = (mode.dmFields & kHasSize) == kHasSize
                                   ? ChoosePaper(papers, mode.dmPaperWidth, mode.dmPaperLength)
                                   : papers.front();
    // With both flags set, MeasuresOf prefers this size to dmPaperSize, and the page matches the
    // medium returned. A width or length alone is overwritten.
    mode.dmFields |= kHasSize;
    mode.dmPaperWidth = static_cast<int16_t>(paper.width);
    mode.dmPaperLength = static_cast<int16_t>(paper.length);
    return paper.media;
}

bool IsLandscape(const DEVMODE& mode) {
    return mode.dmFields & DM_ORIENTATION && mode.dmOrientation == DMORIENT_LANDSCAPE;
}

// Nobody knows to which side the printer turns a page.
PaperMargins Turn(const PaperMargins& upright) {
    // The larger margin goes on both sides, so the page fits whichever way it is turned. Upright
    // top 50, bottom 120 and sides 30 become 120 left and right, 30 above and below.
    const int across = std::max(upright.top, upright.bottom);
    const int down = std::max(upright.left, upright.right);
    return {.left = across, .top = down, .right = across, .bottom = down};
}

// Places count from the corner of the sheet all the same.
void LeaveWhite(const PaperMargins& margins, DeviceMeasures& measures) {
    constexpr int perMillimetre = 10;
    // The paper field keeps the whole sheet; pixels and millimetres shrink. Both sides are rounded
    // as one sum: margins of 42 start the page at pixel 198 and take 397 off the width.
    measures.margin = {ToPixels(margins.left), ToPixels(margins.top)};
    measures.pixels.cx -= ToPixels(margins.left + margins.right);
    measures.pixels.cy -= ToPixels(margins.top + margins.bottom);
    measures.millimetres.cx -= (margins.left + margins.right) / perMillimetre;
    measures.millimetres.cy -= (margins.top + margins.bottom) / perMillimetre;
}

PrintedSides SidesOf(const DEVMODE& mode) {
    if (!(mode.dmFields & DM_DUPLEX) || mode.dmDuplex == DMDUP_SIMPLEX) return PrintedSides::One;
    return mode.dmDuplex == DMDUP_HORIZONTAL ? PrintedSides::TurnedAtShortEdge
                                             : PrintedSides::TurnedAtLongEdge;
}

} // namespace

std::span<const Paper> PdfPrinter::Papers() {
    return kPapers;
}

DEVMODE PdfPrinter::DefaultMode() {
    DEVMODE mode{};
    const std::u16string_view name(kName);
    // The mode was zeroed, which ends the name.
    std::copy(name.begin(), name.end(), mode.dmDeviceName);
    mode.dmSize = sizeof mode;
    mode.dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES | DM_COLLATE;
    mode.dmOrientation = DMORIENT_PORTRAIT;
    mode.dmPaperSize = kDefaultPaper;
    mode.dmCopies = 1;
    return mode;
}

DeviceMeasures PdfPrinter::MeasuresOf(const DEVMODE& mode) {
    // No paper has code 0, so a mode without a paper size gets the default one.
    const Paper& paper = FindPaper(mode.dmFields & DM_PAPERSIZE ? mode.dmPaperSize : 0);
    int width = paper.width, length = paper.length;
    if (mode.dmFields & DM_PAPERWIDTH && mode.dmPaperWidth > 0) width = mode.dmPaperWidth;
    if (mode.dmFields & DM_PAPERLENGTH && mode.dmPaperLength > 0) length = mode.dmPaperLength;
    // Sizes are given upright, so the swap comes after the mode's own width and length.
    if (IsLandscape(mode)) std::swap(width, length);
    DeviceMeasures measures{};
    measures.pixels = measures.paper = {ToPixels(width), ToPixels(length)};
    // Rounded to the nearest: 2159 gives 216 and 2794 gives 279.
    measures.millimetres = {(width + 5) / 10, (length + 5) / 10};
    measures.dpi = {kDpi, kDpi};
    measures.isPrinter = true;
    return measures;
}

bool IsPrinter(const WCHAR* name) {
    // The file printer is recognised without asking the print service.
    return name && (name == std::u16string_view(PdfPrinter::kName) || FindSystemPrinter(name));
}

// All printers take a PDF, and are drawn on alike.
HDC OpenPrinterDC(const WCHAR* device, const DEVMODE* mode) {
    if (!IsPrinter(device)) return nullptr;
    // A copy, since TakePaper writes into it; the caller's mode doesn't change.
    DEVMODE used = mode ? *mode : PdfPrinter::DefaultMode();
    const SystemPrinter* const printer = FindSystemPrinter(device);
    if (!printer) return new DeviceContext(PdfPrinter::MeasuresOf(used));
    const auto [papers, margins] = GetPapersOf(*printer);
    // Has to come before MeasuresOf, which reads the size this sets.
    const std::string media = TakePaper(papers, used);
    DeviceMeasures measures = PdfPrinter::MeasuresOf(used);
    LeaveWhite(IsLandscape(used) ? Turn(margins) : margins, measures);
    auto* const context = new DeviceContext(measures);
    context->printer = device;
    context->printOptions = {.media = media,
                             .sides = SidesOf(used),
                             .copies = used.dmFields & DM_COPIES ? used.dmCopies : 1,
                             .collates = used.dmFields & DM_COLLATE && used.dmCollate};
    return context;
}

} // namespace platform
