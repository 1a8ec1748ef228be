#pragma once

#include "core/files/new_file.h"

#include <future>
#include <string>

struct _cairo_surface;

namespace platform {

// A PDF that is being written. Writing takes longer than drawing: each page is written on a thread
// of its own, while the next one is got ready. The document takes the place of an older file when
// it is whole.
class PdfDocument {
public:
    // In points.
    PdfDocument(const std::string& path, const std::string& title, double width, double height);
    ~PdfDocument();
    PdfDocument(const PdfDocument&) = delete;
    PdfDocument& operator=(const PdfDocument&) = delete;

    // Where the page is drawn. Waits until the one before is written.
    _cairo_surface* GetPage();
    // It is whole. Answers whether those before it could be written.
    bool EndPage();
    bool Finish();

    bool IsGood();

private:
    void WaitForPage();

    NewFile file_;
    bool isCut_; // cairo doesn't tell when its last bytes are refused
    _cairo_surface* surface_;
    std::future<void> writing_;
};

} // namespace platform
