/*
 * Edits a mask of 16 channels through one check box for each. ShowMask and ReadMask translate
 * between bits and boxes, and four further buttons set the boxes to a fixed mask. The boxes hold
 * the working state; mask_ changes only on Accept.
 */
#include "dialogs/sounds/channel_assignment_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

#include <iterator>

namespace {

// The position here is the channel, since the control numbers have gaps: 1051 is at 13 and so
// stands for bit 13.
constexpr int kBoxes[] = {1026, 1027, 1028, 1029, 1030, 1031, 1032, 1033,
                          1034, 1035, 1036, 1037, 1038, 1051, 1053, 1055}; // by channel

struct MaskButton {
    int id;
    uint16_t mask;
};
// Bit 9 is the tenth channel, which General MIDI keeps for percussion.
constexpr uint16_t kDrumChannel = 1 << 9;
constexpr MaskButton kMaskButtons[] = {
    {1061, 0xffff}, {1062, kDrumChannel}, {1063, 0xffff - kDrumChannel}, {1064, 0}};

} // namespace

ChannelAssignmentDialog::ChannelAssignmentDialog(GuiWindow* parent, uint16_t mask)
    : GuiDialog(ResId(1602_dialog), parent), mask_(mask) {}

void ChannelAssignmentDialog::BuildControls() {
    ShowMask(mask_);
    CentreOnParent();
}

void ChannelAssignmentDialog::ShowMask(uint16_t mask) {
    for (size_t channel = 0; channel < std::size(kBoxes); ++channel)
        CheckButton(kBoxes[channel], mask >> channel & 1);
}

uint16_t ChannelAssignmentDialog::ReadMask() const {
    unsigned mask = 0;
    for (size_t channel = 0; channel < std::size(kBoxes); ++channel)
        if (IsButtonChecked(kBoxes[channel])) mask |= 1U << channel;
    return static_cast<uint16_t>(mask);
}

bool ChannelAssignmentDialog::OnCommand(int id, int code, HWND control) {
    for (const MaskButton& button : kMaskButtons)
        if (id == button.id) ShowMask(button.mask);
    return GuiDialog::OnCommand(id, code, control);
}

void ChannelAssignmentDialog::Accept() {
    mask_ = ReadMask();
    EndModal(true);
}
