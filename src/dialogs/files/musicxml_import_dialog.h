/*
 * Declares a dialog that works on its own copy of the options. After it has ended with true, the
 * caller reads the result from GetOptions, as long as the dialog object still exists.
 */
#pragma once

#include "document/import/musicxml_options.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class ConnectionComboBox;
class PageSetupChooser;

// What the user chooses before a MusicXML file becomes a score.
class MusicXMLImportDialog : public GuiDialog {
public:
    MusicXMLImportDialog(GuiWindow* parent, const MusicXMLOptions& options);
    ~MusicXMLImportDialog() override;

    const MusicXMLOptions& GetOptions() const { return options_; }

    void BuildControls() override;
    void Accept() override;

private:
    MusicXMLOptions options_;
    std::unique_ptr<ConnectionComboBox> devices_;
    std::unique_ptr<PageSetupChooser> page_;
};
