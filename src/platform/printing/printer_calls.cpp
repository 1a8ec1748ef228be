#include "platform/printing/printer_device.h"

#include <algorithm>
#include <cstring>
#include <string_view>

using namespace platform;

namespace {

bool IsPdfPrinter(const WCHAR* name) {
    return name && std::u16string_view(name) == PdfPrinter::kName;
}

// The only printer there is, as a handle.
int openPrinter;

void CopyName(const WCHAR* name, WCHAR* target) {
    const std::u16string_view text(name);
    std::copy(text.begin(), text.end(), target);
    target[text.size()] = 0;
}

} // namespace

int DeviceCapabilities(const WCHAR* device, const WCHAR*, WORD capability, void* output,
                       const DEVMODE*) {
    constexpr int kNameLength = 64;
    if (!IsPdfPrinter(device)) return -1;
    const std::span<const Paper> papers = PdfPrinter::Papers();
    for (size_t i = 0; i < papers.size(); ++i) {
        const Paper& paper = papers[i];
        if (capability != DC_PAPERS && capability != DC_PAPERSIZE && capability != DC_PAPERNAMES)
            return -1;
        if (!output) continue;
        if (capability == DC_PAPERS)
            static_cast<WORD*>(output)[i] = paper.code;
        else if (capability == DC_PAPERSIZE)
            static_cast<POINT*>(output)[i] = {paper.width, paper.length};
        else
            CopyName(paper.name, static_cast<WCHAR*>(output) + i * kNameLength);
    }
    return static_cast<int>(papers.size());
}

BOOL OpenPrinter(const WCHAR* name, HANDLE* printer, void*) {
    if (!printer || !IsPdfPrinter(name)) return FALSE;
    *printer = &openPrinter;
    return TRUE;
}

BOOL ClosePrinter(HANDLE printer) {
    return printer == &openPrinter;
}

BOOL GetPrinter(HANDLE printer, DWORD level, void* buffer, DWORD size, DWORD* needed) {
    if (printer != &openPrinter || level != 2) return FALSE;
    if (needed) *needed = sizeof(PRINTER_INFO_2);
    if (!buffer || size < sizeof(PRINTER_INFO_2)) return FALSE;
    *static_cast<PRINTER_INFO_2*>(buffer) = {PdfPrinter::kName, PdfPrinter::kPort,
                                             PdfPrinter::kDriver};
    return TRUE;
}

// A document is in its file as soon as it has ended: no job is ever found waiting.
BOOL GetJob(HANDLE, DWORD, DWORD, void*, DWORD, DWORD* needed) {
    if (needed) *needed = 0;
    return FALSE;
}
