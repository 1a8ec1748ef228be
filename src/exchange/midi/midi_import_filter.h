#pragma once

#include "document/filters/file_filter.h"
#include "sounds/string_channels.h"

// Standard MIDI files, as new scores.
class MIDIImportFilter : public ImportFilter {
public:
    explicit MIDIImportFilter(StringChannels strings = {}) : strings_(std::move(strings)) {}

    String GetExtension() const override;
    String GetFileType() const override;
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

private:
    const StringChannels strings_;
};
