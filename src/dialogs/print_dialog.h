#pragma once

#include "document/print_settings.h"
#include "gui/dialogs/gui_dialog.h"

// Asks which pages are printed, how often, and how they lie on the paper.
class PrintDialog : public GuiDialog {
public:
    PrintDialog(GuiWindow* parent, const PrintSettings& settings);

    const PrintSettings& GetSettings() const { return settings_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void EnableDependentControls();
    void Accept();
    bool ReadPages(PrintSettings& settings);

    PrintSettings settings_;
};
