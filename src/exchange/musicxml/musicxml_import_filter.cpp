#include "exchange/musicxml/musicxml_import_filter.h"

#include "core/exceptions.h"
#include "document/import/imported_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "exchange/musicxml/musicxml_importer.h"

namespace {

// As the user chose it last.
PageSetup& GetPageSetup() {
    static PageSetup setup;
    return setup;
}

} // namespace

void MusicXMLImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({u"MusicXML file", {GetExtension()}, {GetFileType()}, true, false});
}

bool MusicXMLImportFilter::Import(ImportRequest& request) {
    PageSetup page = GetPageSetup();
    const DiskFolder documentTypes(DiskFolder::GetProgramFolder(), u"MusicXML");
    MusicXMLImporter importer(request.file, documentTypes, *request.host, page);
    if (!importer.LooksLikeXML()) return true;
    const bool isRead = importer.IsRead() && !importer.IsCancelled();
    try {
        if (isRead) {
            request.result = MakeScoreForImport(page);
            if (importer.BuildScore(*request.result))
                FinishImportedScore(*request.result);
            else
                request.result.reset();
        }
    } catch (const Exception& error) {
        request.result.reset();
        request.host->ShowMessage(u"XML error" + error.GetMessage());
    }
    request.file.Clear();
    return isRead && !importer.IsCancelled();
}
