#pragma once

#include "document/filters/file_filter.h"
#include "sounds/string_channels.h"

struct MIDIImportOptions;

// Standard MIDI files, as new scores.
class MIDIImportFilter : public ImportFilter {
public:
    // The user may change the options.
    explicit MIDIImportFilter(MIDIImportOptions& options, StringChannels strings = {})
        : options_(options), strings_(std::move(strings)) {}

    String GetExtension() const override;
    String GetFileType() const override;
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

private:
    MIDIImportOptions& options_;
    const StringChannels strings_;
};
