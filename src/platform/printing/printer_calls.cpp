/*
 * Answers the Windows calls that list, open and describe printers, for the file printer and the
 * CUPS queues alike. An OpenedPrinter holds just a name, from which GetInfo derives port and
 * driver. The infos point into that object, so it has to outlive them: EnumPrinters keeps a static
 * list, and OpenPrinter's object lives until ClosePrinter.
 */
#include "platform/messages.h"
#include "platform/printing/printer_device.h"
#include "platform/printing/system_printers.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

using namespace platform;

namespace {

// What a printer's handle stands for.
struct OpenedPrinter {
    std::u16string name;

    // For a system printer the name is borrowed from this object, not copied.
    PRINTER_INFO_2 GetInfo() const {
        if (name == PdfPrinter::kName)
            return {PdfPrinter::kName, PdfPrinter::kPort, PdfPrinter::kDriver};
        return {name.c_str(), kSystemPort, u"CUPS"};
    }
};

void CopyName(const WCHAR* name, WCHAR* target) {
    const std::u16string_view text(name);
    std::copy(text.begin(), text.end(), target);
    target[text.size()] = 0;
}

} // namespace

// Without output it just counts, so the caller can make room: 13 papers need 13 * 64 = 832
// characters for their names. Each printer gets the same list, and capabilities other than these
// three give -1.
int DeviceCapabilities(const WCHAR* device, const WCHAR*, WORD capability, void* output,
                       const DEVMODE*) {
    constexpr int kNameLength = 64;
    if (!IsPrinter(device)) return -1;
    const std::span<const Paper> papers = PdfPrinter::Papers();
    for (size_t i = 0; i < papers.size(); ++i) {
        const Paper& paper = papers[i];
        if (capability != DC_PAPERS && capability != DC_PAPERSIZE && capability != DC_PAPERNAMES)
            return -1;
        if (!output) continue;
        // Entry i goes to slot i in the layout of the capability. A4, at index 6, has its name at
        // character 6 * 64 = 384.
        if (capability == DC_PAPERS)
            static_cast<WORD*>(output)[i] = paper.code;
        else if (capability == DC_PAPERSIZE)
            static_cast<POINT*>(output)[i] = {paper.width, paper.length};
        else
            CopyName(paper.name, static_cast<WCHAR*>(output) + i * kNameLength);
    }
    return static_cast<int>(papers.size());
}

BOOL EnumPrinters(DWORD, const WCHAR*, DWORD level, void* buffer, DWORD size, DWORD* needed,
                  DWORD* count) {
    // Static because the caller's buffer points to these names. The next call with level 2
    // replaces them, even if it just asks for the size.
    static std::vector<OpenedPrinter> printers;
    if (level != 2 || !needed || !count) return FALSE;
    printers = {{PdfPrinter::kName}};
    for (const SystemPrinter& each : GetSystemPrinters())
        printers.push_back({each.name});
    *count = static_cast<DWORD>(printers.size());
    *needed = *count * sizeof(PRINTER_INFO_2);
    // The size and count are set by now, so a first call without a buffer fails but tells how much
    // to bring.
    if (!buffer || size < *needed) return FALSE;
    std::ranges::transform(printers, static_cast<PRINTER_INFO_2*>(buffer),
                           [](const OpenedPrinter& each) { return each.GetInfo(); });
    return TRUE;
}

HGLOBAL CreateDeviceNames(const WCHAR* printer) {
    if (!IsPrinter(printer)) return nullptr;
    const OpenedPrinter opened{printer};
    const PRINTER_INFO_2 info = opened.GetInfo();
    // Room for the header comes first, so that the offsets count characters from the start of the
    // block. For the file printer the driver is at 4, the name at 4 + 4 = 8 and the port at 8 + 13
    // = 21.
    std::u16string all(sizeof(DEVNAMES) / sizeof(WCHAR), u'\0');
    WORD offsets[3];
    const WCHAR* const texts[] = {info.pDriverName, info.pPrinterName, info.pPortName};
    for (int i = 0; i < 3; ++i) {
        offsets[i] = static_cast<WORD>(all.size());
        all.append(texts[i]).push_back(u'\0');
    }
    const DEVNAMES names{offsets[0], offsets[1], offsets[2], 1};
    // The offsets are known once the texts are in place, so the header is written last.
    std::memcpy(all.data(), &names, sizeof names);
    const HGLOBAL memory = GlobalAlloc(GHND, all.size() * sizeof(WCHAR));
    if (void* const target = memory ? GlobalLock(memory) : nullptr) {
        std::memcpy(target, all.data(), all.size() * sizeof(WCHAR));
        GlobalUnlock(memory);
    }
    return memory;
}

BOOL OpenPrinter(const WCHAR* name, HANDLE* printer, void*) {
    // The caller owns the handle and gives it back through ClosePrinter.
    if (!printer || !IsPrinter(name)) return FALSE;
    *printer = new OpenedPrinter{name};
    return TRUE;
}

BOOL ClosePrinter(HANDLE printer) {
    delete static_cast<OpenedPrinter*>(printer);
    return printer != nullptr;
}

BOOL GetPrinter(HANDLE printer, DWORD level, void* buffer, DWORD size, DWORD* needed) {
    if (!printer || level != 2) return FALSE;
    // Set before the size is checked, so a call with too small a buffer still learns it.
    if (needed) *needed = sizeof(PRINTER_INFO_2);
    if (!buffer || size < sizeof(PRINTER_INFO_2)) return FALSE;
    *static_cast<PRINTER_INFO_2*>(buffer) = static_cast<OpenedPrinter*>(printer)->GetInfo();
    return TRUE;
}

// A document is written, or handed over, as soon as it has ended: no job is ever found waiting.
BOOL GetJob(HANDLE, DWORD, DWORD, void*, DWORD, DWORD* needed) {
    if (needed) *needed = 0;
    return FALSE;
}
