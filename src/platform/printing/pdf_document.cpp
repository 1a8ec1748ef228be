/*
 * Streams a PDF from cairo into a new file, while the page just ended is written on another
 * thread. The public methods and the destructor first join that thread, so the surface and the cut
 * flag are used by one thread at a time.
 */
#include "platform/printing/pdf_document.h"

#include "core/text/os_text.h"

#include <cairo-pdf.h>

namespace platform {

PdfDocument::PdfDocument(const std::string& path, const std::string& title, double width,
                         double height)
    : file_(OsText::ToString(path.c_str())), isCut_(file_.Descriptor() < 0) {
    // cairo calls this whenever it has bytes, also from the page's thread. After one refusal
    // nothing more reaches the file.
    const auto write = [](void* document, const unsigned char* bytes, unsigned count) {
        auto& pdf = *static_cast<PdfDocument*>(document);
        if (!pdf.isCut_ && !pdf.file_.Write(bytes, count)) pdf.isCut_ = true;
        return pdf.isCut_ ? CAIRO_STATUS_WRITE_ERROR : CAIRO_STATUS_SUCCESS;
    };
    surface_ = cairo_pdf_surface_create_for_stream(write, this, width, height);
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_TITLE, title.c_str());
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_CREATOR, "Vellomar");
}

PdfDocument::~PdfDocument() {
    WaitForPage();
    // This may still write through the callback, so file_ has to be alive here.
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
    return !isCut_ && cairo_surface_status(surface_) == CAIRO_STATUS_SUCCESS;
}

bool PdfDocument::EndPage() {
    const bool isGood = IsGood();
    writing_ = std::async(std::launch::async, [this] { cairo_surface_show_page(surface_); });
    return isGood;
}

bool PdfDocument::Finish() {
    WaitForPage();
    // Finishing writes the end of the PDF, so the check comes after it.
    cairo_surface_finish(surface_);
    return IsGood() && file_.PutInPlace(true);
}

} // namespace platform
