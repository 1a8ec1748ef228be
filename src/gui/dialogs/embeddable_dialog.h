#pragma once

#include "gui/dialogs/gui_dialog.h"

// A dialog that is a part of another window, which places it like a control.
class EmbeddableDialog : public GuiDialog {
public:
    using GuiDialog::GuiDialog;

    void CreateIn(GuiWindow* host);
    GuiWindow* GetHost() const { return host_; }

private:
    GuiWindow* host_ = nullptr;
};

// A section of the properties window. Its controls count as those of the window.
class PropertySectionDialog : public EmbeddableDialog {
public:
    using EmbeddableDialog::EmbeddableDialog;

    bool OnCommand(int id, int code, HWND control) override;
};
