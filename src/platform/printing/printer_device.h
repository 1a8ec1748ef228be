#pragma once

#include "platform/gdi/device_context_object.h"
#include "platform/printing.h"

#include <span>

namespace platform {

struct Paper {
    WORD code;
    WORD width; // 0.1 mm, upright
    WORD length;
    const WCHAR* name;
};

// The printer that writes files.
struct PdfPrinter {
    static constexpr const WCHAR* kName = u"Print to PDF";
    static constexpr const WCHAR* kDriver = u"PDF";
    static constexpr const WCHAR* kPort = u"FILE:";
    static constexpr int kDpi = 1200;

    static std::span<const Paper> Papers();
    static DEVMODE DefaultMode();
    static DeviceMeasures MeasuresOf(const DEVMODE& mode);
};

// Jobs of the system's printers go there without a file.
constexpr const WCHAR* kSystemPort = u"CUPS:";

bool IsPrinter(const WCHAR* name);

// Null when there is no printer of that name.
HDC OpenPrinterDC(const WCHAR* device, const DEVMODE* mode);

} // namespace platform
