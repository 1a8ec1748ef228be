/*
 * Declares the file filter for tabs, which also remembers the file it wrote.
 */
#pragma once

#include "document/filters/file_filter.h"

// Tablature as plain text.
class TabExportFilter : public ExportFilter {
public:
    String GetExtension() const override { return u"tab"; }
    String GetFileType() const override { return u"TEXT"; }
    bool Export(const OpenScore& score, const ExportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

    const DiskFile& GetWrittenFile() const { return written_; }

private:
    // Set only after a successful export; one that throws leaves it as it was.
    DiskFile written_;
};
