#include "platform/printing/print_job.h"

#include "core/file_operations.h"
#include "core/os_text.h"
#include "platform/base/native_text.h"
#include "platform/printing/pdf_target.h"
#include "platform/printing/system_printers.h"

#include <cairo-pdf.h>
#include <unistd.h>

#include <cstdio>
#include <utility>

namespace platform {
namespace {

constexpr double kPointsPerInch = 72;
int lastNumber = 0;

} // namespace

PrintJob::PrintJob(std::string path, const std::u16string& title, SIZE pagePixels, int dpi)
    : path_(std::move(path)), temporaryPath_(path_ + ".part" + std::to_string(getpid())),
      pagePixels_(pagePixels), pointsPerPixel_(kPointsPerInch / dpi), number_(++lastNumber),
      document_(cairo_pdf_surface_create(temporaryPath_.c_str(), pagePixels.cx * pointsPerPixel_,
                                         pagePixels.cy * pointsPerPixel_)),
      title_(ToNative(title)) {
    cairo_pdf_surface_set_metadata(document_, CAIRO_PDF_METADATA_TITLE, title_.c_str());
    cairo_pdf_surface_set_metadata(document_, CAIRO_PDF_METADATA_CREATOR, "Vellomar");
}

PrintJob::~PrintJob() {
    if (document_) {
        cairo_surface_destroy(document_);
        std::remove(temporaryPath_.c_str());
    }
    if (printer_.empty()) return;
    std::remove(path_.c_str());
    rmdir(path_.substr(0, path_.rfind('/')).c_str());
}

void PrintJob::SendTo(const std::u16string& printer, const SystemPrintOptions& options) {
    printer_ = printer;
    options_ = options;
    options_.title = title_;
}

bool PrintJob::Send() const {
    const SystemPrinter* const printer = FindSystemPrinter(printer_);
    return printer && PrintFileOn(*printer, path_, options_);
}

bool PrintJob::IsGood() const {
    return document_ && cairo_surface_status(document_) == CAIRO_STATUS_SUCCESS;
}

std::unique_ptr<DrawingTarget> PrintJob::StartPage() {
    return std::make_unique<PdfTarget>(document_, pagePixels_, pointsPerPixel_);
}

bool PrintJob::EndPage() {
    cairo_surface_show_page(document_);
    return IsGood();
}

bool PrintJob::Finish() {
    cairo_surface_finish(document_);
    const bool isWritten = IsGood();
    cairo_surface_destroy(std::exchange(document_, nullptr));
    if (isWritten && !IsSpecialFile(OsText::ToString(path_.c_str())) &&
        std::rename(temporaryPath_.c_str(), path_.c_str()) == 0)
        return printer_.empty() || Send();
    std::remove(temporaryPath_.c_str());
    return false;
}

} // namespace platform
