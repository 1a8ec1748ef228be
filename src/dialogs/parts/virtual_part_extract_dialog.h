#pragma once

#include "core/files/disk_folder.h"
#include "gui/controls/gui_list_box.h"
#include "gui/dialogs/gui_dialog.h"

#include <cstdint>
#include <memory>
#include <vector>

class Music;

// Chooses which parts become files, where, and how those are called. The score keeps the choice.
class VirtualPartExtractDialog : public GuiDialog {
public:
    VirtualPartExtractDialog(GuiWindow* parent, Music& music);

    // Set the first one, and read it when the dialog has closed.
    void SetFolder(const DiskFolder& folder) { folder_ = folder; }
    const DiskFolder& GetFolder() const { return folder_; }
    const String& GetFilePattern() const { return filePattern_; }
    const std::vector<int32_t>& GetChosenParts() const { return chosen_; }

    // For all scores, until the editor ends.
    struct Remembered {
        bool opensFiles = true;
        DiskFolder folder; // unset at first
    };
    static Remembered& GetRemembered();

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void FillList();
    std::vector<int32_t> GetSelectedParts() const;
    void ChooseFolder();
    void Accept() override;

    Music& music_;
    const std::vector<int32_t> listed_;
    std::vector<int32_t> chosen_;
    String filePattern_;
    DiskFolder folder_;
    std::unique_ptr<GuiListBox> list_;
};
