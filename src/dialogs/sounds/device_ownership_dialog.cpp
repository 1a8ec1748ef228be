/*
 * Lets the user pick one of three ownership modes for the MIDI devices and whether playback stops
 * in the background. BuildControls shows what the host has, and Accept hands both answers back in
 * one call; until then the host keeps its old mode.
 */
#include "dialogs/sounds/device_ownership_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "platform/dialogs.h"

namespace {

using Ownership = MIDISetupHost::DeviceOwnership;

enum Control { kAlways = 100, kForeground, kNever, kStopsInBackground };

struct Choice {
    int control;
    Ownership ownership;
};
constexpr Choice kChoices[] = {
    {kAlways, Ownership::Always}, {kForeground, Ownership::Foreground}, {kNever, Ownership::Never}};

} // namespace

DeviceOwnershipDialog::DeviceOwnershipDialog(GuiWindow* parent, MIDISetupHost& host)
    : GuiDialog(ResId(240_dialog), parent), host_(host) {}

void DeviceOwnershipDialog::BuildControls() {
    for (const Choice& choice : kChoices)
        CheckButton(choice.control, choice.ownership == host_.GetOwnership());
    // The box says the opposite of the host's flag, so Accept has to invert it again.
    CheckButton(kStopsInBackground, !host_.PlaysInBackground());
    EnableControl(kStopsInBackground, host_.GetOwnership() == Ownership::Always);
    CentreOnParent();
}

bool DeviceOwnershipDialog::OnCommand(int id, int code, HWND control) {
    // Other commands must leave the box as it is, so the three modes are tested by id.
    if (id == kAlways || id == kForeground || id == kNever)
        EnableControl(kStopsInBackground, id == kAlways);
    return GuiDialog::OnCommand(id, code, control);
}

void DeviceOwnershipDialog::Accept() {
    // A disabled box is still read, so its tick is kept with the other two modes as well.
    for (const Choice& choice : kChoices)
        if (IsButtonChecked(choice.control))
            host_.SetOwnership(choice.ownership, !IsButtonChecked(kStopsInBackground));
    EndModal(true);
}
