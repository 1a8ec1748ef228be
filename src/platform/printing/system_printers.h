#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

// A printer of the system's print service.
struct SystemPrinter {
    std::u16string name;
    std::string queue;
    bool isDefault = false;
};

// None while the service does not answer: nobody waits for it.
const std::vector<SystemPrinter>& GetSystemPrinters();
const SystemPrinter* FindSystemPrinter(const std::u16string& name); // null: there is none

// Papers that a printer has.
struct SystemPaper {
    std::string media; // the service's name
    int width;         // 0.1 mm, upright
    int length;
    bool isEnvelope;
};
// What a printer leaves white on its upright paper, in 0.1 mm.
struct PaperMargins {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
};
struct PrinterPapers {
    std::vector<SystemPaper> papers; // the usual one first
    PaperMargins margins;
};
// Empty when the service does not tell.
PrinterPapers GetPapersOf(const SystemPrinter& printer);

enum class PrintedSides : uint8_t { One, TurnedAtLongEdge, TurnedAtShortEdge };

// Hands a PDF over.
struct SystemPrintOptions {
    std::string title{};
    std::string media{}; // empty: what lies in the printer
    PrintedSides sides = PrintedSides::One;
    int copies = 1;
    bool collates = false;
};
bool PrintFileOn(const SystemPrinter& printer, const std::string& path,
                 const SystemPrintOptions& options);

} // namespace platform
