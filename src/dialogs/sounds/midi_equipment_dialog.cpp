/*
 * Runs a sheet with one page for outputs and one for inputs, and reports whether the types of the
 * playback page have changed. Rescanner answers the sheet's second extra button: it has the host
 * list the devices anew and then refills both pages.
 */
#include "dialogs/sounds/midi_equipment_dialog.h"

#include "dialogs/sounds/input_devices_sheet.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "dialogs/sounds/playback_devices_sheet.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "texts/midi_devices.h"

namespace {

// Lists the machine's devices again when the user asks for it.
class Rescanner : public TabsPropertySheetOwner {
public:
    Rescanner(GuiWindow& owner, MIDISetupHost& host) : owner_(owner), host_(host) {}
    // Must be called before the sheet runs, since the button's handler follows both pointers.
    void SetPages(PlaybackDevicesSheet& outputs, InputDevicesSheet& inputs) {
        outputs_ = &outputs;
        inputs_ = &inputs;
    }

    void OnSecondExtraButton() override {
        const HWND window = outputs_->GetSheet()->GetHandle();
        if (ShowMessageBox(window, ResId(Texts::ListDevicesAgain), MB_YESNO | MB_ICONQUESTION) !=
            IDYES)
            return;
        if (!host_.RescanDevices())
            ShowMessageBox(owner_.GetHandle(), ResId(Texts::CannotListDevices),
                           MB_OK | MB_ICONINFORMATION);
        // Refills even after a failure, so that the pages show what the host has now.
        outputs_->Fill();
        inputs_->Fill();
    }

private:
    GuiWindow& owner_;
    MIDISetupHost& host_;
    PlaybackDevicesSheet* outputs_ = nullptr;
    InputDevicesSheet* inputs_ = nullptr;
};

} // namespace

bool ShowMIDIEquipmentDialog(GuiWindow& owner, MIDISetupHost& host) {
    Rescanner rescanner(owner, host);
    // Passed to the sheet while empty, because the pages need the sheet for their own
    // construction; filled below before DoModal.
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&owner, ResId(Texts::MIDIDevices), pages, 0,
                              {String(), ResId(Texts::Rescan)}, &rescanner);
    sheet.DisableCancel();
    PlaybackDevicesSheet playback(&sheet, host);
    InputDevicesSheet input(&sheet, host);
    rescanner.SetPages(playback, input);
    pages = {&playback, &input};
    sheet.DoModal();
    return playback.HasChangedTypes();
}
