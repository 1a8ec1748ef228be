#pragma once

#include "core/files/disk_folder.h"
#include "gui/dialogs/gui_dialog.h"

// Asks where a category of worksheets goes: into a folder that doesn't exist yet.
class WorksheetExportDialog : public GuiDialog {
public:
    // `scores`: the folder that it starts with.
    WorksheetExportDialog(GuiWindow* parent, const String& name, const DiskFolder& scores);

    const DiskFolder& GetFolder() const { return folder_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void Browse();
    void Accept() override;

    const String name_;
    DiskFolder folder_;
};
