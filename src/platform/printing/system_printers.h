#pragma once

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

// Hands a PDF over.
struct SystemPrintOptions {
    std::string title;
    std::string media; // the service's name of the paper; empty: what lies in the printer
    bool isTwoSided = false;
};
bool PrintFileOn(const SystemPrinter& printer, const std::string& path,
                 const SystemPrintOptions& options);

} // namespace platform
