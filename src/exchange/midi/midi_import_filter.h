#pragma once

#include "document/filters/file_filter.h"

// Standard MIDI files, as new scores.
class MIDIImportFilter : public ImportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;
};
