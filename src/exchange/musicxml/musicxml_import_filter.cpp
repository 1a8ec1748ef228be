/*
 * Opens a MusicXML file as a new score. The importer reads the file when it is constructed, then
 * the user chooses the options, and only after that is a score made and filled. The last options
 * chosen live in one static object, which changes only when the user has agreed.
 */
#include "exchange/musicxml/musicxml_import_filter.h"

#include "core/logging/exceptions.h"
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/import/musicxml_options.h"
#include "document/score.h"
#include "exchange/musicxml/musicxml_importer.h"
#include "score/music.h"
#include "sounds/midi_connections.h"

namespace {

// As the user chose them last.
MusicXMLOptions& GetOptions() {
    static MusicXMLOptions options;
    return options;
}

} // namespace

void MusicXMLImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({u"MusicXML file", {GetExtension()}, {GetFileType()}, true, false});
}

bool MusicXMLImportFilter::Import(ImportRequest& request) {
    MusicXMLOptions options = GetOptions();
    const DiskFolder documentTypes(DiskFolder::GetProgramFolder(), u"MusicXML");
    // Can put the page of the file into the options, so the user is shown that one.
    MusicXMLImporter importer(request.file, documentTypes, *request.host, options.page);
    if (!importer.LooksLikeXML()) return true;
    const bool isRead = importer.IsRead() && !importer.IsCancelled();
    if (isRead && !request.host->ChooseOptions(options)) {
        request.file.Clear();
        return false;
    }
    try {
        if (isRead) {
            GetOptions() = options;
            request.result = MakeScoreForImport(options.page, request.frets);
            PreferConnection(request.result->GetMusic(), options.connection);
            // After a cancelled build the score is only partly filled, so it is dropped, as after
            // an exception.
            if (!importer.BuildScore(*request.result)) request.result.reset();
        }
    } catch (const Exception& error) {
        request.result.reset();
        request.host->ShowMessage(u"XML error" + error.GetMessage());
    }
    request.file.Clear();
    return isRead && !importer.IsCancelled();
}
