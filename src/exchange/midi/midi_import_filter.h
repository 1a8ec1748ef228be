#pragma once

#include "document/filters/file_filter.h"

#include <functional>

struct MIDIImportOptions;

// Standard MIDI files, as new scores.
class MIDIImportFilter : public ImportFilter {
public:
    // Lets the user change the options of an import; false: nothing is to be opened.
    using AskOptions = std::function<bool(MIDIImportOptions&)>;
    explicit MIDIImportFilter(AskOptions askOptions = {}) : askOptions_(std::move(askOptions)) {}

    String GetExtension() const override;
    String GetFileType() const override;
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

private:
    AskOptions askOptions_;
};
