#pragma once

#include "document/filters/file_filter.h"

// Scores as standard MIDI files.
class MIDIExportFilter : public ExportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    bool Export(const OpenScore& score, const ExportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;
};
