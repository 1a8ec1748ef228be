#pragma once

#include "document/filters/file_filter.h"

// Scans that Pictorune has recognised, as new scores.
class OPTImportFilter : public ImportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    // Never without asking.
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;
};
