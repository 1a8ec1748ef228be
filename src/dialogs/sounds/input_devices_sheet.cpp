#include "dialogs/sounds/input_devices_sheet.h"

#include "core/resource_number.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/progress_bar_control.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "sounds/midi_equipment.h"
#include "sounds/midi_in_event.h"

#include <algorithm>

namespace {

constexpr int kList = 107, kThru = 109, kMeter = 110;
constexpr int kFullLevel = 127;
constexpr int kFallInterval = 50; // ms
constexpr int kFallStep = 16;

} // namespace

InputDevicesSheet::InputDevicesSheet(GuiPropertySheet* sheet, MIDISetupHost& host)
    : PropertySheetPage(ResId(741_dialog), sheet, ResId(4380_text)), host_(host) {}

InputDevicesSheet::~InputDevicesSheet() {
    if (!timer_) return; // never shown
    host_.RemoveInputListener(*this);
    GuiTimer::Delete(timer_);
}

void InputDevicesSheet::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, static_cast<ListBoxCallback*>(this), kList);
    meter_ = std::make_unique<ProgressBarControl>(this, kMeter);
    meter_->SetRange(0, kFullLevel);
    CheckButton(kThru, host_.IsThru());
    Fill();
    host_.AddInputListener(*this);
    timer_ = new GuiTimer(kFallInterval);
    timer_->AddListener(this);
}

void InputDevicesSheet::Fill() {
    if (!list_) return;
    list_->Clear();
    for (const MIDIInputEquipment& input : GetEquipment().GetInputs()) {
        const int row = list_->AddString(input.model);
        if (input.portId == GetEquipment().GetInputPort()) list_->SetSelection(row);
    }
}

void InputDevicesSheet::OnListSelectionChanged(GuiListBox* list) {
    GetEquipment().ChooseInput(list->GetSelectedText());
    if (!host_.OpenInput())
        ShowMessageBox(GetHandle(), ResId(4183_text), MB_OK | MB_ICONINFORMATION);
}

bool InputDevicesSheet::OnCommand(int id, int code, HWND control) {
    if (id != kThru) return PropertySheetPage::OnCommand(id, code, control);
    host_.SetThru(IsButtonChecked(kThru));
    return true;
}

void InputDevicesSheet::OnMIDIIn(const MIDIInEvent& event) {
    if (event.IsNoteOn() || event.GetStatus() == kControlChange)
        level_ = std::max(level_, event.GetVelocity());
    meter_->SetPosition(level_);
}

void InputDevicesSheet::OnTimer(GuiTimer*) {
    if (level_ == 0) return;
    level_ = std::max(level_ - kFallStep, 0);
    meter_->SetPosition(level_);
}
