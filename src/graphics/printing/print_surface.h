#pragma once

#include "core/source_position.h"
#include "core/text/text.h"
#include "graphics/graphic_surface.h"

class PrintSetup;

struct PaperGeometry {
    int width = 0; // logical units, as are the others
    int height = 0;
    int leftOffset = 0; // of what can be printed on
    int topOffset = 0;  // negative
    int bottomMargin = 0;
    int rightMargin = 0;
};

// The pages of one print job.
class PrintSurface : public GraphicSurface {
public:
    explicit PrintSurface(const PrintSetup& setup); // which has to outlive it
    ~PrintSurface() override;

    void SetDocumentName(const String& name) { documentName_ = name; }
    void SetOutput(const String& output) { output_ = output; } // a file, in place of the port

    // False when the printer failed; who wants to know more installs a PrinterErrorHandler.
    bool StartDoc();
    bool StartPage(); // also starts the document
    bool EndPage();
    bool EndDoc();

    PaperGeometry GetPaperGeometry();
    // The whole sheet in pixels, and how many millimetres each has.
    void GetPixelSize(double& millimetresX, double& millimetresY, int& width, int& height) const;
    bool IsFilePrinter() const;
    bool IsPdfPrinter() const;

    void SetCancelled(bool isCancelled) { isCancelled_ = isCancelled; }
    bool IsCancelled() const { return isCancelled_; }

    void Control(int code, void* value) override; // answers IsPrinterQuery alone

private:
    String documentName_;
    String output_;
    const PrintSetup& setup_;
    bool isStarted_ = false;
    bool isCancelled_ = false;
};

// Waits until the last job is through the printer's queue, but not forever.
void WaitForPrintJob(const PrintSetup& setup, unsigned timeout);

class PrinterErrorHandler {
public:
    virtual ~PrinterErrorHandler() = default;
    virtual void Handle(int code, const char* message, SourcePosition where) = 0;
};

// Writes them to the error log.
class PrinterErrorLogger : public PrinterErrorHandler {
public:
    void Handle(int code, const char* message, SourcePosition where) override;
};

void SetPrinterErrorHandler(PrinterErrorHandler* handler); // null: none, as at the start
void ReportPrinterError(int code, const char* message,
                        SourcePosition where = SourcePosition::Current());
String GetPrinterErrorText(int code);
