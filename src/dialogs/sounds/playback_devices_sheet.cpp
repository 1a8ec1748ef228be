/*
 * Lists the MIDI outputs and lets the user test them and change their audibility, sounds and
 * latency. Edits in the list go straight into the shared equipment through ListCellEdited(), so
 * Apply() has only the check box and an unfinished cell left to deal with. Rows are matched to
 * outputs by position alone, which is why the list is filled again after the devices are scanned.
 * The type of the default output is remembered at the start, so that HasChangedTypes() can compare
 * it later.
 */
#include "dialogs/sounds/playback_devices_sheet.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/device_ownership_dialog.h"
#include "dialogs/sounds/device_properties_dialog.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "dialogs/sounds/sampler_player_options_dialog.h"
#include "gui/controls/gui_combo_box.h"
#include "playback/playback_preferences.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"
#include "texts/midi_devices.h"
#include "texts/sounds.h"

#include <algorithm>

namespace {

enum Control {
    kOwnership = 108,
    kProperties = 1007,
    kSamplePlayer = 1009,
    kImmediateChanges = 1032,
    kList = 2299,
};

// These have to stay in the order of kColumns, as they are used as column indices.
enum Column { Model, TestButton, Audible, Type, Latency };

// All sixteen channels but the tenth, bit 9, which General MIDI keeps for percussion.
constexpr uint16_t kMelodicChannels = 0xfdff;

const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::DeviceColumn, 220, ListCellKind::Plain},
    {Texts::TestColumn, 55, ListCellKind::Button, false, Texts::TestButton},
    {Texts::HeardColumn, 45, ListCellKind::YesNo},
    {Texts::SoundsColumn, 155, ListCellKind::Choice},
    {Texts::DelayColumn, 80, ListCellKind::Number},
};

// The row must come from a list filled from the present outputs, as the index isn't checked.
MIDIEquipment& OutputAt(int row) {
    return *GetEquipment().GetOutputs()[row];
}

// Null both when there is no default output and when it has no sounds assigned.
const MIDIDeviceType* GetFirstType() {
    const MIDIEquipment* const output = GetEquipment().FindDefault();
    return output ? output->type : nullptr;
}

} // namespace

PlaybackDevicesSheet::PlaybackDevicesSheet(GuiPropertySheet* sheet, MIDISetupHost& host)
    : PropertySheetPage(ResId(740_dialog), sheet, ResId(Texts::PlaybackDevicesPage)), host_(host) {}

PlaybackDevicesSheet::~PlaybackDevicesSheet() = default;

void PlaybackDevicesSheet::BuildControls() {
    list_ = std::make_unique<VellomarListViewControl>(this, kList, nullptr, kColumns, true);
    list_->SetCallback(this);
    firstType_ = GetFirstType();
    Fill();
    CheckButton(kImmediateChanges, host_.GetPlaybackPreferences().immediateProgramChanges);
}

void PlaybackDevicesSheet::Fill() {
    // Fill() is public, and the list exists only once BuildControls() has run.
    if (!list_) return;
    list_->ClearItems();
    int row = 0;
    for (const auto& output : GetEquipment().GetOutputs()) {
        list_->InsertItem(row, 0);
        list_->SetItemText(row, Model, output->GetShownName());
        list_->SetItemText(row, Audible, ResId(output->isAudible ? Texts::Yes : Texts::No));
        list_->SetItemText(row, Type,
                           output->type ? output->type->name : String(ResId(Texts::NoSounds)));
        list_->SetItemText(row, Latency, String(output->latency));
        ++row;
    }
}

// The flag covers a type picked in the list; the comparison covers another output having become
// the default since the page was built.
bool PlaybackDevicesSheet::HasChangedTypes() const {
    return hasChangedType_ || firstType_ != GetFirstType();
}

// The sampler has sound sets of its own.
void PlaybackDevicesSheet::ListCellFillCombo(VellomarListViewControl*, GuiComboBox* combo, int row,
                                             int) {
    const bool isSampler = OutputAt(row).kind == MIDIEquipment::Kind::Sampler;
    for (const auto& type : GetMIDIDeviceTypes().GetAll())
        if (type->isForSampler == isSampler) combo->AddString(type->name);
}

void PlaybackDevicesSheet::ListCellSpinRange(VellomarListViewControl*, int, int, int& minimum,
                                             int& maximum, int& step) {
    minimum = 0;
    maximum = MIDIEquipment::kMostLatency;
    step = 1;
}

void PlaybackDevicesSheet::ListCellEdited(const String& text, int row, int column, intptr_t) {
    MIDIEquipment& output = OutputAt(row);
    if (column == Audible) output.isAudible = text == String(ResId(Texts::Yes));
    if (column == Latency)
        output.latency = std::clamp(text.ToInt(), 0, MIDIEquipment::kMostLatency);
    if (column != Type) return;
    output.type = GetMIDIDeviceTypes().Find(text);
    hasChangedType_ = true;
}

void PlaybackDevicesSheet::ListCellActivated(VellomarListViewControl*, int row, int column) {
    if (column == TestButton) Test(row);
}

void PlaybackDevicesSheet::Test(int row) {
    const MIDIEquipment& output = OutputAt(row);
    // An output without sounds or without a port is passed over silently.
    if (output.type && output.portId >= 0) {
        // Without a piano in the device's sounds, a default patch is played on the melodic
        // channels instead.
        const PatchGroup* const piano = output.type->FindBestSounds(u"Piano");
        const MIDINamedPatch* const patch =
            piano && !piano->patches.empty() ? piano->patches[0] : nullptr;
        host_.TestOutput(output.portId, patch ? static_cast<const MIDIPatch&>(*patch) : MIDIPatch(),
                         patch ? patch->channelMask : kMelodicChannels);
    }
    // Releases the button again, whether or not anything was played.
    list_->SetCellChecked(false, row, TestButton);
}

bool PlaybackDevicesSheet::OnCommand(int id, int, HWND) {
    if (id == kOwnership) DeviceOwnershipDialog(this, host_).DoModal();
    if (id == kSamplePlayer) SamplerPlayerOptionsDialog(this, host_).DoModal();
    if (id == kProperties && DevicePropertiesDialog(this).DoModal()) {
        host_.RescanDevices();
        Fill(); // devices may have come or gone
    }
    return false;
}

bool PlaybackDevicesSheet::Apply() {
    // A cell that is still being edited is committed first, so that its text isn't lost when the
    // page is applied.
    list_->CommitEdit();
    host_.GetPlaybackPreferences().immediateProgramChanges = IsButtonChecked(kImmediateChanges);
    return true;
}
