/*
 * Exports a score as a MIDI file: the writer gets the music and the playback preferences and does
 * the actual work, while extension, file type and dialog entry come from the text resources.
 */
#include "exchange/midi/midi_export_filter.h"

#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "exchange/midi/midi_file_writer.h"
#include "texts/document.h"
#include "texts/midi_files.h"

String MIDIExportFilter::GetExtension() const {
    return ResId(Texts::MIDIExtension);
}

String MIDIExportFilter::GetFileType() const {
    return ResId(Texts::MIDIFileCode);
}

void MIDIExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(
        {ResId(Texts::MIDIFiles).GetString(), {GetExtension()}, {GetFileType()}, 1, false});
}

bool MIDIExportFilter::Export(const OpenScore& score, const ExportRequest& request) {
    MIDIFileWriter(score.GetMusic(), preferences_).Write(request.file);
    return true;
}
