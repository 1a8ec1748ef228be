#pragma once

#include "core/text/text.h"
#include "graphics/printing/device_print_settings.h"
#include "platform/types.h"

#include <memory>
#include <vector>

struct DEVMODE;
struct DEVNAMES;
struct PRINTDLG;

// The chosen printer and how it is set: what the print dialog edits and print jobs start from.
class PrintSetup {
public:
    PrintSetup(); // the default printer
    PrintSetup(const PrintSetup& other);
    PrintSetup& operator=(const PrintSetup& other);
    ~PrintSetup();

    void Reset(); // no printer
    void LoadDefaultPrinter();
    static std::vector<String> GetPrinterNames();
    bool ChoosePrinter(const String& name); // false, and nothing changes, when there is none

    // Throws when the printer cannot be reached. `port` is where its output goes.
    HDC CreatePrinterDC(String& port) const;
    HANDLE OpenPrinter() const; // null without a printer

    String GetDeviceName() const;
    bool IsLandscape() const;
    void SetOrientation(int landscape); // 0 or 1, others change nothing
    bool IsFilePrinter() const;
    bool IsPdfPrinter() const;
    // Of the chosen paper code, 0.1 mm. Unchanged when the printer has no papers.
    void GetPaperSize(int& width, int& length) const;
    // What a page of this size is printed on, all in millimetres as the page is turned: the printer
    // may have no such paper. 0 when it cannot be asked.
    void FindPaper(float& width, float& length) const;
    bool HasPaper(float width, float length) const; // just as large

    // True when the dialog changed the number of copies.
    bool ReadDeviceSettings(DevicePrintSettings& settings, const PrintDialogOptions& options);
    void WriteDeviceSettings(const DevicePrintSettings& settings,
                             const PrintDialogOptions& options);

    PRINTDLG& GetRecord() { return *record_; } // for the print dialog

private:
    // The printer's own records while they are looked at; null when there are none.
    template <class Record>
    class Locked;

    int WriteCopies(DEVMODE* mode, int copies, bool byPrinter);

    std::unique_ptr<PRINTDLG> record_;
};

// The printer that the application prints on; print commands copy it.
void GetApplicationPrintSetup(PrintSetup& target);
void SetApplicationPrintSetup(const PrintSetup& source);
