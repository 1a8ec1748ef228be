#pragma once

#include "document/filters/file_filter.h"
#include "score/parts/part_selection.h"

class ScoreOutMemory;

// The program's own score files.
class VellomarImportFilter : public ImportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    bool Import(ImportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;
};

class VellomarExportFilter : public ExportFilter {
public:
    static constexpr int kVersion = 4;

    String GetExtension() const override;
    String GetFileType() const override;
    bool Export(const OpenScore& score, const ExportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

    // The score as it is now, or one of its parts as a score of its own. Any thread may finish it,
    // which gives what the file would hold.
    static std::unique_ptr<ScoreOutMemory> WriteToMemory(const OpenScore& score,
                                                         int32_t part = kFullScore);
};

// The same score for the versions 3 and 2 of the editor, which lose what they don't know.
class VellomarOldVersionExportFilter : public VellomarExportFilter {
public:
    bool Export(const OpenScore& score, const ExportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;
};
