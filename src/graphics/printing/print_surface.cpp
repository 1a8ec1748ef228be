#include "graphics/printing/print_surface.h"

#include "core/errors.h"
#include "graphics/printing/print_setup.h"
#include "platform/printing.h"

namespace {

PrinterErrorHandler* currentHandler = nullptr;

// Whether a printer call went well; if not, it is reported.
bool Succeeded(int result, const char* failure, SourcePosition where = SourcePosition::Current()) {
    if (result > 0) return true;
    ReportPrinterError(result, failure, where);
    return false;
}

} // namespace

PrintSurface::PrintSurface(const PrintSetup& setup)
    : GraphicSurface(nullptr, false), setup_(setup) {
    AttachDC(setup.CreatePrinterDC(output_));
}

PrintSurface::~PrintSurface() {
    DetachDC();
    DeleteDC(dc_);
    AttachDC(nullptr);
}

bool PrintSurface::StartDoc() {
    const String name = documentName_.IsNotEmpty() ? documentName_ : String(u"Vellomar");
    const DOCINFO document{sizeof document, name.Chars(),
                           output_.IsNotEmpty() ? output_.Chars() : nullptr, nullptr, 0};
    const int job = ::StartDoc(dc_, &document);
    isStarted_ = true;
    return Succeeded(job, "StartDoc failed");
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
    isStarted_ = false;
    return Succeeded(::EndDoc(dc_), "End Doc failed ");
}

void PrintSurface::GetPixelSize(double& millimetresX, double& millimetresY, int& width,
                                int& height) const {
    constexpr double kMillimetresPerInch = 25.4;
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
