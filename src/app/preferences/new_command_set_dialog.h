#pragma once

#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class VellomarCommandSet;

// Saves a new set of shortcuts. DoModal answers true only when there is one.
class NewCommandSetDialog : public GuiDialog, public EditControlCallback {
public:
    NewCommandSetDialog(GuiWindow* parent, const VellomarCommandSet& current);

    const String& GetName() const { return name_; }
    bool IsCopy() const { return isCopy_; } // of the present set

    void BuildControls() override;
    void EditChanged(EditControl* edit) override;

private:
    void Accept() override;
    bool Save(const String& name) const;

    const VellomarCommandSet& current_;
    String name_;
    bool isCopy_ = false;
    std::unique_ptr<EditControl> field_;
};
