#pragma once

#include "gui/dialogs/gui_dialog.h"

class MIDISetupHost;

// When the editor keeps the MIDI devices, which other programs may want, too.
class DeviceOwnershipDialog : public GuiDialog {
public:
    DeviceOwnershipDialog(GuiWindow* parent, MIDISetupHost& host);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    MIDISetupHost& host_;
};
