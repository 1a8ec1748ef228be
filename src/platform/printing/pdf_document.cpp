#include "platform/printing/pdf_document.h"

#include <cairo-pdf.h>

namespace platform {

PdfDocument::PdfDocument(const std::string& path, const std::string& title, double width,
                         double height)
    : surface_(cairo_pdf_surface_create(path.c_str(), width, height)) {
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_TITLE, title.c_str());
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_CREATOR, "Vellomar");
}

PdfDocument::~PdfDocument() {
    WaitForPage();
    cairo_surface_destroy(surface_);
}

void PdfDocument::WaitForPage() {
    if (writing_.valid()) writing_.get();
}

_cairo_surface* PdfDocument::GetPage() {
    WaitForPage();
    return surface_;
}

bool PdfDocument::IsGood() {
    WaitForPage();
    return cairo_surface_status(surface_) == CAIRO_STATUS_SUCCESS;
}

bool PdfDocument::EndPage() {
    const bool isGood = IsGood();
    writing_ = std::async(std::launch::async, [this] { cairo_surface_show_page(surface_); });
    return isGood;
}

bool PdfDocument::Finish() {
    WaitForPage();
    cairo_surface_finish(surface_);
    return IsGood();
}

} // namespace platform
