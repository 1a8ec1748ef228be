#pragma once

#include "gui/dialogs/gui_dialog.h"

// A list of styles, with buttons that make, change and delete them.
class StylesDialog : public GuiDialog {
public:
    struct Buttons {
        int makeNew;
        int edit;
        int deleteSelected;
    };

    bool OnCommand(int id, int code, HWND control) override;

protected:
    StylesDialog(const ResId& dialog, GuiWindow* parent, const Buttons& buttons);

    void Accept() override { EndModal(false); }
    virtual void MakeNew() = 0;
    virtual void EditSelected() = 0;
    virtual void DeleteSelected() = 0;

private:
    const Buttons buttons_;
};
