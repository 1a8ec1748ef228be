#pragma once

#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>
#include <vector>

struct PatchGroup;

// Asks for the name of a new group of sounds.
class AddGroupDialog : public GuiDialog, public EditControlCallback {
public:
    AddGroupDialog(GuiWindow* parent, const std::vector<PatchGroup>& groups);

    const String& GetName() const { return name_; }

    void BuildControls() override;

private:
    void EditChanged(EditControl* edit) override;
    void Accept() override;

    const std::vector<PatchGroup>& groups_; // that are there already
    std::unique_ptr<EditControl> field_;
    String name_;
};
