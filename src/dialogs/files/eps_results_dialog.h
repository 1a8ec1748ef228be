/*
 * Declares a dialog that keeps only a reference to the caller's errors, so these have to exist
 * until its controls are built.
 */
#pragma once

#include "graphics/postscript/font_embedding.h"
#include "gui/controls/vellomar_list_view_control.h"
#include "gui/dialogs/gui_dialog.h"

// Shows which fonts are missing in pictures, and why.
class EPSResultsDialog : public GuiDialog {
public:
    EPSResultsDialog(GuiWindow* parent, const FontEmbeddingErrors& errors);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    const FontEmbeddingErrors& errors_;
    std::unique_ptr<VellomarListViewControl> list_;
};
