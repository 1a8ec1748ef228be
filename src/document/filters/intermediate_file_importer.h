#pragma once

#include "document/filters/file_filter.h"

// Scores in their text form, which people and other programs can write. The open dialog doesn't
// list them.
class IntermediateFileImporter : public ImportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    bool Import(ImportRequest& request) override;
};
