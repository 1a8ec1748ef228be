#pragma once

#include "core/files/disk_file.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuitarFramesListControl;
class GuitarFramesMapControl;
class Music;

// Edits a file that tells importers which chord diagrams the characters of chord fonts stand for.
class GuitarFramesMapDialog : public GuiDialog, public ListViewControlCallback {
public:
    GuitarFramesMapDialog(GuiWindow* parent, const DiskFile& file, Music& music);
    ~GuitarFramesMapDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;

private:
    void UpdateButtons();
    void DeleteFrame();
    bool Save(); // false after a message

    const DiskFile file_;
    Music& music_;
    std::unique_ptr<GuitarFramesMapControl> characters_;
    std::unique_ptr<GuitarFramesListControl> frames_;
};
