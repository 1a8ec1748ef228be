/*
 * Carries a print job through its calls, with the state kept in the device context. StartDoc
 * settles the file and creates the job, StartPage and EndPage set and drop the drawing target, and
 * EndDoc or AbortDoc removes the job. A context that names a printer gets a temporary file;
 * otherwise the document's output decides.
 */
#include "platform/base/native_text.h"
#include "platform/display/preset_files.h"
#include "platform/printing/print_job.h"
#include "platform/printing/printer_device.h"

#include <cstdlib>
#include <filesystem>

using namespace platform;

namespace {

constexpr int kFailed = -1;

// Empty when nobody names one.
std::u16string AskForFile() {
    std::u16string preset;
    // A preset file takes the place of the dialog.
    if (TakePresetFile(preset)) return preset;
    WCHAR path[1024] = {};
    OPENFILENAME request{};
    request.lStructSize = sizeof request;
    // The literal's own ending zero is the second one that closes the list.
    request.lpstrFilter = u"PDF\0*.pdf\0";
    request.nFilterIndex = 1;
    request.lpstrFile = path;
    request.nMaxFile = std::size(path);
    request.lpstrDefExt = u"pdf";
    request.Flags = OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY;
    return GetSaveFileName(&request) ? path : u"";
}

std::u16string OutputOf(const DOCINFO& document) {
    // No output counts as the port, so both lead to the question.
    const std::u16string output = document.lpszOutput ? document.lpszOutput : PdfPrinter::kPort;
    return output == PdfPrinter::kPort ? AskForFile() : output;
}

// The document on its way to a printer of the system, in a folder that nobody else can look into.
std::u16string NewSpoolFile() {
    std::string folder = std::filesystem::temp_directory_path() / "vellomar-print-XXXXXX";
    // The call writes the real folder name over the X's, so the path is built only afterwards.
    return mkdtemp(folder.data()) ? FromNative(folder + "/document.pdf") : std::u16string();
}

} // namespace

int StartDoc(HDC dc, const DOCINFO* document) {
    if (!dc || !dc->device.isPrinter || !document || dc->job) return kFailed;
    const bool isSpooled = !dc->printer.empty();
    const std::u16string output = isSpooled ? NewSpoolFile() : OutputOf(*document);
    if (output.empty()) return kFailed;
    dc->job = std::make_unique<PrintJob>(ToNative(output),
                                         document->lpszDocName ? document->lpszDocName : u"",
                                         dc->device.paper, dc->device.dpi.cx);
    if (isSpooled) dc->job->SendTo(dc->printer, dc->printOptions);
    if (dc->job->IsGood()) return dc->job->Number();
    // A job left here would make the next StartDoc on this context fail.
    dc->job.reset();
    return kFailed;
}

int StartPage(HDC dc) {
    // A target that is still set means the last page has not been ended.
    if (!dc || !dc->job || dc->target) return kFailed;
    dc->target = dc->job->StartPage();
    dc->ApplyClip();
    return 1;
}

int EndPage(HDC dc) {
    if (!dc || !dc->job || !dc->target) return kFailed;
    dc->target.reset();
    return dc->job->EndPage() ? 1 : kFailed;
}

int EndDoc(HDC dc) {
    if (!dc || !dc->job) return kFailed;
    dc->target.reset();
    const bool isWritten = dc->job->Finish();
    // Removed even when finishing failed, so that the context can start another job.
    dc->job.reset();
    return isWritten ? 1 : kFailed;
}

int AbortDoc(HDC dc) {
    if (!dc || !dc->job) return kFailed;
    dc->target.reset();
    dc->job.reset();
    return 1;
}

int ExtEscape(HDC, int, int, const char*, int, char*) {
    return 0;
}
