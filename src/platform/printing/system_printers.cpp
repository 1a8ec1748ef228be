/*
 * Talks to CUPS: lists its printers, asks one for papers and margins, and sends it a file.
 * Questions give up after a short wait and answer with nothing, so a silent service looks like a
 * system without printers. GetSystemPrinters keeps the list for a few seconds, and
 * FindSystemPrinter hands out pointers into it.
 */
#include "platform/printing/system_printers.h"

#include "platform/base/native_text.h"

#include <cups/cups.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <memory>

namespace platform {
namespace {

constexpr int kPatience = 300; // ms for the service to answer
constexpr int kPerTenth = 10;  // the service counts 0.01 mm

using Connection = std::unique_ptr<http_t, decltype([](http_t* http) { httpClose(http); })>;

// Null when the service can't be reached in time. The connection closes itself.
Connection Connect() {
    return Connection(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                   kPatience, nullptr));
}

Connection ConnectForQuestion() {
    Connection http = Connect();
    // The limit here is in seconds, 0.3. The callback's 0 means to give up at the first timeout
    // instead of waiting again. Sending a file uses plain Connect, without this limit.
    if (http)
        httpSetTimeout(
            http.get(), kPatience / 1000.0, [](http_t*, void*) { return 0; }, nullptr);
    return http;
}

// Without the printer's own settings, which a queue may have several of.
std::string QueueOf(const SystemPrinter& printer) {
    return printer.queue.substr(0, printer.queue.find('/'));
}

std::vector<SystemPrinter> ReadPrinters() {
    const Connection http = ConnectForQuestion();
    if (!http) return {};
    cups_dest_t* destinations = nullptr;
    const int count = cupsGetDests2(http.get(), &destinations);
    std::vector<SystemPrinter> printers;
    for (int i = 0; i < count; ++i) {
        const cups_dest_t& each = destinations[i];
        std::string queue = each.name;
        // A queue "office" with an instance "draft" is listed as "office/draft", apart from
        // "office" itself. QueueOf cuts it back to "office" for the service.
        if (each.instance) queue += std::string("/") + each.instance;
        printers.push_back({FromNative(queue), queue, each.is_default != 0});
    }
    // The names were copied into strings above, so the library's list can go.
    cupsFreeDests(count, destinations);
    return printers;
}

struct ResponseDeleter {
    void operator()(ipp_t* response) const { ippDelete(response); }
};

bool IsEnvelope(const pwg_media_t& media) {
    // A name may be null, which a string_view must not be made from.
    const auto textOf = [](const char* name) { return std::string_view(name ? name : ""); };
    return textOf(media.ppd).starts_with("Env") || textOf(media.legacy).ends_with("-envelope") ||
           textOf(media.pwg).starts_with("prc_");
}

void AddPapers(ipp_t* response, const char* attribute, std::vector<SystemPaper>& papers) {
    // IPP_TAG_ZERO accepts any type of value, as media come as keywords or as names. An attribute
    // that isn't there counts zero values and adds nothing.
    ipp_attribute_t* const names = ippFindAttribute(response, attribute, IPP_TAG_ZERO);
    for (int i = 0; i < ippGetCount(names); ++i) {
        const char* const name = ippGetString(names, i, nullptr);
        if (!name || std::string_view(name).starts_with("custom_")) continue; // limits, no papers
        // Names the library can't make sense of are left out. A4 comes as 21000 by 29700 and is
        // kept as 2100 by 2970, the unit of DEVMODE.
        if (const pwg_media_t* const media = pwgMediaForPWG(name))
            papers.push_back(
                {name, media->width / kPerTenth, media->length / kPerTenth, IsEnvelope(*media)});
    }
}

PaperMargins ReadMargins(ipp_t* response) {
    ipp_attribute_t* const usual =
        ippFindAttribute(response, "media-col-default", IPP_TAG_BEGIN_COLLECTION);
    if (!usual) return {};
    const auto read = [&](const char* name) {
        // A margin that isn't given counts as 0. The division drops the rest: 423 becomes 42.
        ipp_attribute_t* const margin =
            ippFindAttribute(ippGetCollection(usual, 0), name, IPP_TAG_INTEGER);
        return margin ? ippGetInteger(margin, 0) / kPerTenth : 0;
    };
    return {.left = read("media-left-margin"),
            .top = read("media-top-margin"),
            .right = read("media-right-margin"),
            .bottom = read("media-bottom-margin")};
}

} // namespace

PrinterPapers GetPapersOf(const SystemPrinter& printer) {
    const Connection http = ConnectForQuestion();
    if (!http) return {};
    std::array<char, HTTP_MAX_URI> uri;
    httpAssembleURIf(HTTP_URI_CODING_ALL, uri.data(), uri.size(), "ipp", nullptr, "localhost", 0,
                     "/printers/%s", QueueOf(printer).c_str());
    constexpr const char* kAttributes[] = {"media-default", "media-supported", "media-col-default"};
    ipp_t* const request = ippNewRequest(IPP_OP_GET_PRINTER_ATTRIBUTES);
    ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, uri.data());
    ippAddStrings(request, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes",
                  static_cast<int>(std::size(kAttributes)), nullptr, kAttributes);
    // cupsDoRequest frees the request, even when it fails, so just the response needs an owner.
    const std::unique_ptr<ipp_t, ResponseDeleter> response(cupsDoRequest(http.get(), request, "/"));
    if (!response) return {};
    PrinterPapers result;
    // The default goes first because TakePaper takes the front one when no size is asked for. It
    // may come again among the supported ones. If it was left out, the first supported paper
    // leads.
    for (const char* const attribute : {"media-default", "media-supported"})
        AddPapers(response.get(), attribute, result.papers);
    result.margins = ReadMargins(response.get());
    return result;
}

// One command asks many times.
const std::vector<SystemPrinter>& GetSystemPrinters() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds valid(5);
    static std::vector<SystemPrinter> printers;
    static Clock::time_point read;
    // The zero time means that the list was never read.
    if (read == Clock::time_point() || Clock::now() - read > valid) {
        printers = ReadPrinters();
        // Taken after the answer, so that waiting for it doesn't use up the five seconds. An empty
        // answer is kept as long, which spares callers another wait.
        read = Clock::now();
    }
    return printers;
}

// The pointer leads into the shared list and holds until that is read again, which a later call
// here or to GetSystemPrinters may do. Keep the name, not the pointer.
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
    // Indexed by the value of PrintedSides, so the order must stay that of the enumeration.
    constexpr const char* kSides[] = {"one-sided", "two-sided-long-edge", "two-sided-short-edge"};
    cups_option_t* list = nullptr;
    int count = 0;
    const auto add = [&](const char* name, const std::string& value) {
        // Adding may move the list and change its length, so both are taken back each time.
        count = cupsAddOption(name, value.c_str(), count, &list);
    };
    // Without a medium the choice of paper is left to the printer.
    if (!options.media.empty()) add("media", options.media);
    // A parameter of the job wins over the printer's own setting.
    add("sides", kSides[static_cast<int>(options.sides)]);
    add("copies", std::to_string(options.copies));
    add("multiple-document-handling", options.collates ? "separate-documents-collated-copies"
                                                       : "separate-documents-uncollated-copies");
    add("Collate", options.collates ? "true" : "false"); // older filters look here
    // Returns once the file is handed over, so PrintJob can remove it afterwards. The job's number
    // is 0 when it was refused.
    const int job = cupsPrintFile2(http.get(), QueueOf(printer).c_str(), path.c_str(),
                                   options.title.c_str(), count, list);
    cupsFreeOptions(count, list);
    return job != 0;
}

} // namespace platform
