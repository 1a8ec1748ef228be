/*
 * Turns a recognised scan into a new score: the file is identified, the user is asked for options,
 * and the importer reads the file and fills a score made with the chosen page. The options live as
 * long as the program, so the dialog starts from the last choice.
 */
#include "exchange/scan/opt_import_filter.h"

#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "document/import/imported_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "exchange/scan/opt_importer.h"
#include "texts/document.h"
#include "texts/scans.h"

namespace {

// With the page that the user chose last.
ScanOptions& GetOptions() {
    static ScanOptions options;
    return options;
}

// What cannot hold music is no page.
PageSetup ChoosePage(const ScanOptions& options, const ScanFile& file) {
    PageSetup setup = options.page;
    setup.page.width = file.GetPageWidth();
    setup.page.height = file.GetPageHeight();
    // The scan's size counts only when the option is on and a stave of the scan's height fits on
    // it; otherwise the page of the options stays as it was.
    return options.takesPageOfScan && setup.page.Fits(file.GetStaveHeight()) ? setup : options.page;
}

} // namespace

String OPTImportFilter::GetExtension() const {
    return ResId(Texts::ScanExtension);
}

String OPTImportFilter::GetFileType() const {
    return ResId(Texts::ScanFileCode);
}

void OPTImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({ResId(Texts::ScanFiles), {GetExtension()}, {GetFileType()}, true, false});
}

bool OPTImportFilter::Import(ImportRequest& request) {
    const ScanFile::Kind kind = ScanFile::Identify(request.file);
    if (kind == ScanFile::Kind::Other) return true;
    if (kind == ScanFile::Kind::Backup) {
        request.host->ShowMessage(ResId(Texts::ScanIsBackup));
        return true;
    }
    // Copied first, because the request's file is emptied on the next line and the importer still
    // needs the path.
    const DiskFile file = request.file;
    request.file.Clear();
    ScanOptions& options = GetOptions();
    if (!request.host->ChooseOptions(options)) return false;
    try {
        // The importer comes before the score, whose page can depend on the size read from the
        // file.
        OPTImporter importer(file);
        request.result = MakeScoreForImport(ChoosePage(options, importer.GetFile()), request.frets);
        if (importer.Import(*request.result, options, *request.host)) {
            FinishImportedScore(*request.result, LinesOfFile::Marked);
            return true;
        }
        // A score given up halfway is dropped here, and one that failed with an exception below.
        request.result.reset();
    } catch (const Exception& error) {
        request.result.reset();
        request.host->ShowMessage(String(ResId(Texts::CannotReadScan)) + error.GetMessage());
    }
    return false;
}
