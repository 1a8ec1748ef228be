/*
 * Runs one print job on a printer's device context and passes failed printer calls to a handler
 * shared by the whole process. StartPage opens the document when none is open, so a job is a
 * series of StartPage and EndPage calls followed by EndDoc. StartDoc keeps the job number in a
 * variable of this file and not in the surface, so WaitForPrintJob follows the latest job,
 * whichever surface started it.
 */
#include "graphics/printing/print_surface.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "graphics/printing/print_setup.h"
#include "platform/printing.h"
#include "platform/time.h"
#include "texts/printing.h"

namespace {

// Holds the raw result of StartDoc, so a value of 0 or less means that there is no job to wait
// for.
int lastJob = 0;
// Not owned: whoever installs a handler keeps it alive until another one or null is set.
PrinterErrorHandler* currentHandler = nullptr;

// Whether a printer call went well; if not, it is reported.
bool Succeeded(int result, const char* failure, SourcePosition where = SourcePosition::Current()) {
    if (result > 0) return true;
    ReportPrinterError(result, failure, where);
    return false;
}

bool IsPrinting(HANDLE printer) {
    DWORD needed = 0;
    JOB_INFO_2 info{};
    GetJob(printer, static_cast<DWORD>(lastJob), 2, nullptr, 0, &needed);
    return needed > 0 &&
           GetJob(printer, static_cast<DWORD>(lastJob), 2, &info, sizeof info, &needed) &&
           info.Status == JOB_STATUS_PRINTING;
}

} // namespace

PrintSurface::PrintSurface(const PrintSetup& setup)
    : GraphicSurface(nullptr, false), setup_(setup) {
    // Also fills output_ with the printer's port, which SetOutput may replace until StartDoc reads
    // it.
    AttachDC(setup.CreatePrinterDC(output_));
}

PrintSurface::~PrintSurface() {
    // The surface owns the context made in the constructor, so it deletes it here and then clears
    // the handle.
    DetachDC();
    DeleteDC(dc_);
    AttachDC(nullptr);
}

bool PrintSurface::StartDoc() {
    const String name = documentName_.IsNotEmpty() ? documentName_ : String(u"Vellomar");
    // DOCINFO holds bare pointers, so `name` and output_ have to live until the call returns.
    const DOCINFO document{sizeof document, name.Chars(),
                           output_.IsNotEmpty() ? output_.Chars() : nullptr, nullptr, 0};
    lastJob = ::StartDoc(dc_, &document);
    isStarted_ = true;
    return Succeeded(lastJob, "StartDoc failed");
}

bool PrintSurface::StartPage() {
    if (!isStarted_ && !StartDoc()) return false;
    return Succeeded(::StartPage(dc_), "StartPage failed ");
}

bool PrintSurface::EndPage() {
    return Succeeded(::EndPage(dc_), "EndPage failed ");
}

bool PrintSurface::EndDoc() {
    if (!isStarted_) return false;
    // Cleared before the call: even if that fails, a second EndDoc returns false without a report,
    // and the next StartPage opens a new document.
    isStarted_ = false;
    return Succeeded(::EndDoc(dc_), "End Doc failed ");
}

PaperGeometry PrintSurface::GetPaperGeometry() {
    const auto ask = [this](int what) { return GetDeviceCaps(dc_, what); };
    PaperGeometry paper;
    paper.width = ask(PHYSICALWIDTH);
    paper.height = ask(PHYSICALHEIGHT);
    paper.leftOffset = ask(PHYSICALOFFSETX);
    paper.topOffset = ask(PHYSICALOFFSETY);
    // Needs device pixels, so it comes before the conversions. A sheet 7016 high with an offset of
    // 100 and 6816 printable rows leaves a margin of 100.
    paper.bottomMargin = paper.height - paper.topOffset - ask(VERTRES);
    paper.rightMargin = paper.width - paper.leftOffset - ask(HORZRES);
    ToLogicalSize(paper.width, paper.height);
    ToLogicalSize(paper.leftOffset, paper.topOffset);
    ToLogicalSize(paper.rightMargin, paper.bottomMargin);
    paper.topOffset = -paper.topOffset;
    return paper;
}

void PrintSurface::GetPixelSize(double& millimetresX, double& millimetresY, int& width,
                                int& height) const {
    constexpr double kMillimetresPerInch = 25.4;
    // At 600 dots per inch a pixel is 25.4 / 600, about 0.042 mm.
    millimetresX = kMillimetresPerInch / GetDeviceCaps(dc_, LOGPIXELSX);
    millimetresY = kMillimetresPerInch / GetDeviceCaps(dc_, LOGPIXELSY);
    width = GetDeviceCaps(dc_, PHYSICALWIDTH);
    height = GetDeviceCaps(dc_, PHYSICALHEIGHT);
}

bool PrintSurface::IsFilePrinter() const {
    return setup_.IsFilePrinter();
}

bool PrintSurface::IsPdfPrinter() const {
    return setup_.IsPdfPrinter();
}

void PrintSurface::Control(int code, void* value) {
    if (code == IsPrinterQuery) *static_cast<bool*>(value) = true;
}

void WaitForPrintJob(const PrintSetup& setup, unsigned timeout) {
    constexpr DWORD kPause = 100;
    const HANDLE printer = lastJob > 0 ? setup.OpenPrinter() : nullptr;
    if (!printer) return;
    const DWORD start = GetTickCount();
    // The unsigned difference stays right when the tick count wraps: from 0xFFFFFFF0 to 0x10 is 32
    // ms. The wait can exceed the timeout by about one pause.
    while (GetTickCount() - start < timeout && IsPrinting(printer))
        Sleep(kPause);
    ClosePrinter(printer);
}

void PrinterErrorLogger::Handle(int code, const char* message, SourcePosition where) {
    LogError(String(u"Printer Error: Num = ") + String(code) + u", Message: " + String(message),
             where);
}

void SetPrinterErrorHandler(PrinterErrorHandler* handler) {
    currentHandler = handler;
}

void ReportPrinterError(int code, const char* message, SourcePosition where) {
    if (currentHandler) currentHandler->Handle(code, message, where);
}

String GetPrinterErrorText(int code) {
    if (code == 4103) return ResId(Texts::NoPrinterInstalled).GetString();
    if (code == 4104) return ResId(Texts::NoDefaultPrinter).GetString();
    return ResId(Texts::PrintingFailed).GetString() + String(code);
}
