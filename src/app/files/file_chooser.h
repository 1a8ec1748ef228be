#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/file_dialog_type.h"

#include <vector>

class GuiWindow;

// The dialogs that ask for files. Both start in the folder that was used last.
class FileChooser {
public:
    explicit FileChooser(GuiWindow& owner) : owner_(owner) {}

    // Empty when the user cancelled. The first type is the one that is offered.
    std::vector<DiskFile> AskForFiles(const String& title, const FileDialogTypeList& types);

    struct Target {
        DiskFile file; // unset: cancelled
        int type = 0;  // index of the chosen type
    };
    // Who asks for several files at once asks later whether they replace others: MayReplace.
    Target AskForTarget(const String& title, const DiskFile& suggested,
                        const FileDialogTypeList& types, bool asksToReplace = true);
    bool MayReplace(const std::vector<DiskFile>& files) const; // one question for all

    const DiskFolder& GetFolder() const { return folder_; }
    void SetFolder(const DiskFolder& folder) { folder_ = folder; }

private:
    GuiWindow& owner_;
    DiskFolder folder_;
};
