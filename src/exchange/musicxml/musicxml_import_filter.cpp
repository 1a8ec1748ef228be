#include "exchange/musicxml/musicxml_import_filter.h"

#include "core/exceptions.h"
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/import/musicxml_options.h"
#include "document/score.h"
#include "exchange/musicxml/musicxml_importer.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_connections.h"

#include <algorithm>

namespace {

// As the user chose them last.
MusicXMLOptions& GetOptions() {
    static MusicXMLOptions options;
    return options;
}

// Staves of a new score play on its first connection.
void ConnectTo(int connection, Music& music) {
    SetDefaultConnections(music);
    MIDIConnectionList& list = music.GetPlaybackData().connections;
    if (connection <= 0 || connection >= static_cast<int>(list.size())) return;
    const auto chosen = list.begin() + connection;
    std::rotate(list.begin(), chosen, chosen + 1);
}

} // namespace

void MusicXMLImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({u"MusicXML file", {GetExtension()}, {GetFileType()}, true, false});
}

bool MusicXMLImportFilter::Import(ImportRequest& request) {
    MusicXMLOptions options = GetOptions();
    const DiskFolder documentTypes(DiskFolder::GetProgramFolder(), u"MusicXML");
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
            request.result = MakeScoreForImport(options.page);
            ConnectTo(options.connection, request.result->GetMusic());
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
