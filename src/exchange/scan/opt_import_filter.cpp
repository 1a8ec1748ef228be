#include "exchange/scan/opt_import_filter.h"

#include "core/exceptions.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/import/imported_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "exchange/scan/opt_importer.h"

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
    return options.takesPageOfScan && setup.page.Fits(file.GetStaveHeight()) ? setup : options.page;
}

} // namespace

String OPTImportFilter::GetExtension() const {
    return ResId(6017_text);
}

String OPTImportFilter::GetFileType() const {
    return ResId(6019_text);
}

void OPTImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({ResId(6018_text), {GetExtension()}, {GetFileType()}, true, false});
}

bool OPTImportFilter::Import(ImportRequest& request) {
    const ScanFile::Kind kind = ScanFile::Identify(request.file);
    if (kind == ScanFile::Kind::Other) return true;
    if (kind == ScanFile::Kind::Backup) {
        request.host->ShowMessage(ResId(9398_text));
        return true;
    }
    const DiskFile file = request.file;
    request.file.Clear();
    ScanOptions& options = GetOptions();
    if (!request.host->ChooseOptions(options)) return false;
    try {
        OPTImporter importer(file);
        request.result = MakeScoreForImport(ChoosePage(options, importer.GetFile()));
        if (importer.Import(*request.result, options, *request.host)) {
            FinishImportedScore(*request.result);
            return true;
        }
        request.result.reset();
    } catch (const Exception& error) {
        request.result.reset();
        request.host->ShowMessage(String(ResId(1684_text)) + error.GetMessage());
    }
    return false;
}
