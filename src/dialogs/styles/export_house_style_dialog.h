#pragma once

#include "core/text/text.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

// Asks for the name under which a score's house style is kept.
class ExportHouseStyleDialog : public GuiDialog {
public:
    explicit ExportHouseStyleDialog(GuiWindow* parent);
    ~ExportHouseStyleDialog() override;

    const String& GetName() const { return name_; }

    bool OnInitDialog() override;

    // What the user typed, without the extension that he may have added. Empty when files can't be
    // called so, or nothing was typed.
    static String CheckName(const String& typed);

private:
    void Accept() override;

    std::unique_ptr<EditControl> field_;
    String name_;
};
