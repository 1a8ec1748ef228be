/*
 * Offers MusicXML files to the import dialog by extension and four-character type, and reads the
 * chosen one for a request.
 */
#pragma once

#include "core/files/disk_folder.h"
#include "document/filters/file_filter.h"

// Scores of other programs, as new scores.
class MusicXMLImportFilter : public ImportFilter {
public:
    String GetExtension() const override { return u"xml"; }
    String GetFileType() const override { return u"XML "; }
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;
};
