#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/file_dialog_type.h"
#include "gui/dialogs/gui_dialog.h"

// Asks for the files to open, or for the place to save one.
class FileDialog : public GuiDialog {
public:
    enum class Purpose { Open, Save, SaveWithPrompt }; // asks before it replaces a file

    // The type with the name `firstType` is the one that is chosen at first, else the first of all.
    FileDialog(GuiWindow* parent, Purpose purpose, const String& title,
               const FileDialogTypeList& types, const String& firstType = String());

    void SetInitialFile(const DiskFile& file) { initialFile_ = file; }
    void SetInitialFolder(const DiskFolder& folder) { initialFolder_ = folder; }
    void SetDefaultExtension(const String& extension) { defaultExtension_ = extension; }
    // A dialog that asks before it replaces starts where the last one was, but for the next one.
    static void UseInitialFolderOnce();

    bool Run(); // false: cancelled
    const std::vector<DiskFile>& GetFiles() const { return files_; }
    int GetTypeIndex() const { return typeIndex_; }

private:
    static intptr_t Hook(HWND child, UINT message, WPARAM wParam, LPARAM lParam);
    static LRESULT FrameProcedure(HWND frame, UINT message, WPARAM wParam, LPARAM lParam);
    void ReadFiles(const std::vector<WChar>& answer);

    Purpose purpose_;
    String title_;
    DiskFile initialFile_;
    DiskFolder initialFolder_;
    String defaultExtension_;
    String filter_; // line feeds stand for the zeros between its texts
    int typeIndex_ = 0;
    std::vector<DiskFile> files_;
};
