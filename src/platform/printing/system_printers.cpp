#include "platform/printing/system_printers.h"

#include "platform/base/native_text.h"

#include <cups/cups.h>

#include <algorithm>
#include <chrono>
#include <memory>

namespace platform {
namespace {

constexpr int kPatience = 300; // ms for the service to answer

using Connection = std::unique_ptr<http_t, decltype([](http_t* http) { httpClose(http); })>;

Connection Connect() {
    return Connection(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                   kPatience, nullptr));
}

std::vector<SystemPrinter> ReadPrinters() {
    const Connection http = Connect();
    if (!http) return {};
    httpSetTimeout(
        http.get(), kPatience / 1000.0, [](http_t*, void*) { return 0; }, nullptr);
    cups_dest_t* destinations = nullptr;
    const int count = cupsGetDests2(http.get(), &destinations);
    std::vector<SystemPrinter> printers;
    for (int i = 0; i < count; ++i) {
        const cups_dest_t& each = destinations[i];
        std::string queue = each.name;
        if (each.instance) queue += std::string("/") + each.instance;
        printers.push_back({FromNative(queue), queue, each.is_default != 0});
    }
    cupsFreeDests(count, destinations);
    return printers;
}

} // namespace

// One command asks many times.
const std::vector<SystemPrinter>& GetSystemPrinters() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds valid(5);
    static std::vector<SystemPrinter> printers;
    static Clock::time_point read;
    if (read == Clock::time_point() || Clock::now() - read > valid) {
        printers = ReadPrinters();
        read = Clock::now();
    }
    return printers;
}

const SystemPrinter* FindSystemPrinter(const std::u16string& name) {
    const std::vector<SystemPrinter>& printers = GetSystemPrinters();
    const auto found =
        std::ranges::find_if(printers, [&](const auto& each) { return each.name == name; });
    return found == printers.end() ? nullptr : &*found;
}

bool PrintFileOn(const SystemPrinter& printer, const std::string& path,
                 const SystemPrintOptions& options) {
    const Connection http = Connect();
    if (!http) return false;
    cups_option_t* list = nullptr;
    int count = 0;
    if (!options.media.empty()) count = cupsAddOption("media", options.media.c_str(), count, &list);
    // A parameter of the job wins over the printer's own setting.
    count = cupsAddOption("sides", options.isTwoSided ? "two-sided-long-edge" : "one-sided", count,
                          &list);
    const std::string queue = printer.queue.substr(0, printer.queue.find('/'));
    const int job =
        cupsPrintFile2(http.get(), queue.c_str(), path.c_str(), options.title.c_str(), count, list);
    cupsFreeOptions(count, list);
    return job != 0;
}

} // namespace platform
