#pragma once

#include "gui/dialogs/gui_dialog.h"

class MIDISetupHost;

// How scores use the sample player, and whether they do.
class SamplerPlayerOptionsDialog : public GuiDialog {
public:
    SamplerPlayerOptionsDialog(GuiWindow* parent, MIDISetupHost& host);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    void UpdateControls();
    void LimitSlots();
    void Store();

    MIDISetupHost& host_;
};
