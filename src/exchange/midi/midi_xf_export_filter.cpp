/*
 * Exports a score through XFMIDIFileWriter and keeps the outcome in the filter, from which
 * SaveScoreAsXFMIDI makes its answer.
 */
#include "exchange/midi/midi_xf_export_filter.h"

#include "core/files/disk_folder.h"
#include "core/logging/diagnostics_options.h"
#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score.h"
#include "texts/midi_files.h"

String MIDIXFExportFilter::GetExtension() const {
    return ResId(Texts::XFExtension);
}

String MIDIXFExportFilter::GetFileType() const {
    return ResId(Texts::XFFileCode);
}

void MIDIXFExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(
        {ResId(Texts::XFFiles).GetString(), {GetExtension()}, {GetFileType()}, 1, false});
}

// The result is true even when the switch is off or the writer wrote nothing, so callers have to
// ask HasWritten(). The flag is reset first, or an earlier export would still show.
bool MIDIXFExportFilter::Export(const OpenScore& score, const ExportRequest& request) {
    hasWritten_ = false;
    if (!GetDiagnosticsOption(DiagnosticsGroup::Miscellaneous, u"XFSwitch", false)) {
        report_ = u"Nothing was written: XFSwitch is off\n";
        return true;
    }
    XFMIDIFileWriter writer(score.GetScore(), options_);
    writer.WriteXFFile(request.file);
    hasWritten_ = writer.HasWritten();
    report_ = writer.GetExportReport();
    return true;
}

String SaveScoreAsXFMIDI(const OpenScore& score, const XFMIDIFileWriter::Options& options) {
    const DiskFile source = score.GetFile();
    if (!source.IsSet()) return u"Nothing was written: the score has no file\n";
    MIDIXFExportFilter filter(options);
    const DiskFolder folder = source.GetParent();
    String name = FindSongTitle(score.GetMusic());
    // A title of nothing but spaces counts as missing, and the name of the score's file takes its
    // place.
    if (name.Trimmed().IsEmpty()) name = source.GetNameWithoutExtension();
    DiskFile file(folder, name, filter.GetExtension());
    file.MakeLegalName();
    folder.EnsureExists();
    filter.Export(score, {.file = file});
    // The path leads the report only if a file was written.
    return filter.HasWritten() ? file.GetPath() + u"\n" + filter.GetReport() : filter.GetReport();
}
