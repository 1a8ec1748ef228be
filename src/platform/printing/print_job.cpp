/*
 * Leads a document from its first page to its file or printer. SendTo comes before Finish, a
 * page's target is destroyed before EndPage, and no page may follow Finish, which lets the
 * document go.
 */
#include "platform/printing/print_job.h"

#include "platform/base/native_text.h"
#include "platform/printing/pdf_target.h"
#include "platform/printing/system_printers.h"

#include <unistd.h>

#include <cstdio>
#include <utility>

namespace platform {
namespace {

constexpr double kPointsPerInch = 72;
int lastNumber = 0;

} // namespace

// The document is made last, from members set before it. At 1200 dpi a page 9921 pixels wide
// becomes 9921 * 0.06 = 595.26 points.
PrintJob::PrintJob(std::string path, const std::u16string& title, SIZE pagePixels, int dpi)
    : path_(std::move(path)), pagePixels_(pagePixels), pointsPerPixel_(kPointsPerInch / dpi),
      number_(++lastNumber), title_(ToNative(title)),
      document_(std::make_unique<PdfDocument>(path_, title_, pagePixels.cx * pointsPerPixel_,
                                              pagePixels.cy * pointsPerPixel_)) {}

PrintJob::~PrintJob() {
    // A file that was asked for stays; one made for a printer goes, sent or not.
    if (printer_.empty()) return;
    // The document lets go of its file before that is removed.
    document_.reset();
    std::remove(path_.c_str());
    rmdir(path_.substr(0, path_.rfind('/')).c_str());
}

void PrintJob::SendTo(const std::u16string& printer, const SystemPrintOptions& options) {
    printer_ = printer;
    options_ = options;
    options_.title = title_;
}

bool PrintJob::Send() const {
    // Looked up again when sending: a printer that has gone since makes the job fail.
    const SystemPrinter* const printer = FindSystemPrinter(printer_);
    return printer && PrintFileOn(*printer, path_, options_);
}

bool PrintJob::IsGood() {
    return document_ && document_->IsGood();
}

std::unique_ptr<DrawingTarget> PrintJob::StartPage() {
    return std::make_unique<PdfTarget>(*document_, pagePixels_, pointsPerPixel_);
}

bool PrintJob::EndPage() {
    return document_->EndPage();
}

bool PrintJob::Finish() {
    const bool isWritten = document_->Finish();
    document_.reset();
    return isWritten && (printer_.empty() || Send());
}

} // namespace platform
