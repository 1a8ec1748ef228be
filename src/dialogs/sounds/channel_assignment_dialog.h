#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <cstdint>

// Asks which channels can play a sound: bit n of the mask stands for channel n, from 0.
class ChannelAssignmentDialog : public GuiDialog {
public:
    ChannelAssignmentDialog(GuiWindow* parent, uint16_t mask);

    uint16_t GetMask() const { return mask_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    void ShowMask(uint16_t mask);
    uint16_t ReadMask() const;

    uint16_t mask_;
};
