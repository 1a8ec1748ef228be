/*
 * Declares a dialog that fills its own copy of the scan options, which the caller reads through
 * GetOptions once the dialog has ended with true. Accept is private here, reached through the base
 * class.
 */
#pragma once

#include "document/import/scan_options.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class ConnectionComboBox;
class PageSetupChooser;

// What the user chooses before a scan becomes a score.
class OPTImportDialog : public GuiDialog {
public:
    OPTImportDialog(GuiWindow* parent, const ScanOptions& options);
    ~OPTImportDialog() override;

    const ScanOptions& GetOptions() const { return options_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void Accept() override;

    ScanOptions options_;
    std::unique_ptr<ConnectionComboBox> devices_;
    std::unique_ptr<PageSetupChooser> page_;
};
