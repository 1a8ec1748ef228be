#pragma once

#include "document/filters/file_filter.h"
#include "exchange/midi/xf_midi_file_writer.h"

// Scores as XF MIDI files. No menu offers them, only plug-ins do; and they are written only where
// the diagnostics option "XFSwitch" is on.
class MIDIXFExportFilter : public ExportFilter {
public:
    explicit MIDIXFExportFilter(const XFMIDIFileWriter::Options& options) : options_(options) {}

    String GetExtension() const override;
    String GetFileType() const override;
    bool Export(const OpenScore& score, const ExportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

    // Of the last export.
    bool HasWritten() const { return hasWritten_; }
    const String& GetReport() const { return report_; }

private:
    XFMIDIFileWriter::Options options_;
    String report_;
    bool hasWritten_ = false;
};

// For plug-ins: beside the score's own file, named after its title. Answers what was written, for
// the trace.
String SaveScoreAsXFMIDI(const OpenScore& score, const XFMIDIFileWriter::Options& options);
