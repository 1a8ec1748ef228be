#pragma once

#include "platform/gdi/drawing_target.h"
#include "platform/printing/pdf_document.h"
#include "platform/printing/system_printers.h"

#include <memory>
#include <string>

namespace platform {

// A document that is being printed. Until it is whole, an older file of its name stays.
class PrintJob {
public:
    PrintJob(std::string path, const std::u16string& title, SIZE pagePixels, int dpi);
    ~PrintJob(); // drops an unfinished document
    PrintJob(const PrintJob&) = delete;
    PrintJob& operator=(const PrintJob&) = delete;

    // Once it is whole, it goes to a printer of the system. Its file has a folder to itself, and
    // goes with it.
    void SendTo(const std::u16string& printer, const SystemPrintOptions& options);

    bool IsGood();
    int Number() const { return number_; }
    std::unique_ptr<DrawingTarget> StartPage();
    bool EndPage();
    bool Finish();

private:
    bool Send() const;

    std::string path_;
    SIZE pagePixels_;
    double pointsPerPixel_;
    int number_;
    std::string title_;
    std::unique_ptr<PdfDocument> document_; // null once it is finished
    std::u16string printer_;
    SystemPrintOptions options_;
};

} // namespace platform
