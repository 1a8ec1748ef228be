#pragma once

// Printers, print jobs and the print dialog. "Print to PDF" is always there, beside the printers of
// the system.

#include "platform/dialogs.h"
#include "platform/gdi.h"

// ---- What a printer is set to

constexpr DWORD DM_ORIENTATION = 0x0001;
constexpr DWORD DM_PAPERSIZE = 0x0002;
constexpr DWORD DM_PAPERLENGTH = 0x0004;
constexpr DWORD DM_PAPERWIDTH = 0x0008;
constexpr DWORD DM_COPIES = 0x0100;
constexpr DWORD DM_DUPLEX = 0x1000;
constexpr DWORD DM_COLLATE = 0x8000;

constexpr int16_t DMORIENT_PORTRAIT = 1;
constexpr int16_t DMORIENT_LANDSCAPE = 2;
constexpr int16_t DMDUP_SIMPLEX = 1;
constexpr int16_t DMDUP_VERTICAL = 2;   // turned over at the long edge
constexpr int16_t DMDUP_HORIZONTAL = 3; // at the short edge

struct DEVMODE {
    WCHAR dmDeviceName[32];
    WORD dmSize;
    DWORD dmFields; // which of the following are set
    int16_t dmOrientation;
    int16_t dmPaperSize;   // a code of DC_PAPERS
    int16_t dmPaperLength; // 0.1 mm; length and width go before the code
    int16_t dmPaperWidth;
    int16_t dmCopies;
    int16_t dmCollate;
    int16_t dmDuplex;
};

// Offsets of texts behind it, in units from its start.
struct DEVNAMES {
    WORD wDriverOffset;
    WORD wDeviceOffset;
    WORD wOutputOffset;
    WORD wDefault;
};

constexpr WORD DC_PAPERS = 2;      // WORD codes
constexpr WORD DC_PAPERSIZE = 3;   // POINTs, 0.1 mm, upright
constexpr WORD DC_PAPERNAMES = 16; // 64 units each
// How many there are, also without a buffer; -1 on failure.
int DeviceCapabilities(const WCHAR* device, const WCHAR* port, WORD capability, void* output,
                       const DEVMODE* mode);

// ---- Printers and their jobs

struct PRINTER_INFO_2 {
    const WCHAR* pPrinterName;
    const WCHAR* pPortName;
    const WCHAR* pDriverName;
};

constexpr DWORD JOB_STATUS_PRINTING = 0x0010;
struct JOB_INFO_2 {
    DWORD JobId;
    DWORD Status;
};

constexpr DWORD PRINTER_ENUM_LOCAL = 2;
// Level 2. The texts stay valid until the next call.
BOOL EnumPrinters(DWORD flags, const WCHAR* name, DWORD level, void* buffer, DWORD size,
                  DWORD* needed, DWORD* count);
// A DEVNAMES for PRINTDLG. Null when there is no such printer.
HGLOBAL CreateDeviceNames(const WCHAR* printer);

BOOL OpenPrinter(const WCHAR* name, HANDLE* printer, void* defaults);
BOOL ClosePrinter(HANDLE printer);
// Level 2. False, and the size in `needed`, when the buffer is too small.
BOOL GetPrinter(HANDLE printer, DWORD level, void* buffer, DWORD size, DWORD* needed);
BOOL GetJob(HANDLE printer, DWORD job, DWORD level, void* buffer, DWORD size, DWORD* needed);

// ---- Printing on a device context of "WINSPOOL"

struct DOCINFO {
    int cbSize;
    const WCHAR* lpszDocName;
    const WCHAR* lpszOutput; // a file, or the port "FILE:", which asks for one
    const WCHAR* lpszDatatype;
    DWORD fwType;
};

// The job's number. Not above 0 on failure, as are the others.
int StartDoc(HDC dc, const DOCINFO* document);
int StartPage(HDC dc);
int EndPage(HDC dc);
int EndDoc(HDC dc);
int AbortDoc(HDC dc);
// No printer takes PostScript as it is: always 0.
int ExtEscape(HDC dc, int code, int inputSize, const char* input, int outputSize, char* output);

// ---- The print dialog

constexpr DWORD PD_SELECTION = 0x00000001;
constexpr DWORD PD_PAGENUMS = 0x00000002;
constexpr DWORD PD_NOSELECTION = 0x00000004;
constexpr DWORD PD_NOPAGENUMS = 0x00000008;
constexpr DWORD PD_COLLATE = 0x00000010;
constexpr DWORD PD_RETURNDEFAULT = 0x00000400; // asks nobody
constexpr DWORD PD_ENABLEPRINTHOOK = 0x00001000;
constexpr DWORD PD_ENABLEPRINTTEMPLATE = 0x00004000;
constexpr DWORD PD_DISABLEPRINTTOFILE = 0x00080000;

constexpr DWORD PDERR_NODEFAULTPRN = 4104;

struct PRINTDLG {
    DWORD lStructSize;
    HWND hwndOwner;
    HGLOBAL hDevMode;  // a DEVMODE
    HGLOBAL hDevNames; // a DEVNAMES
    HDC hDC;
    DWORD Flags;
    WORD nFromPage;
    WORD nToPage;
    WORD nMinPage;
    WORD nMaxPage;
    WORD nCopies;
    HINSTANCE hInstance;
    LPARAM lCustData;
    DLGPROC lpfnPrintHook; // sees the dialog's messages first; WM_INITDIALOG brings this record
    int printTemplate;     // its number in hInstance
};

BOOL PrintDlg(PRINTDLG* request);
