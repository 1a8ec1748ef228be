/*
 * Chooses the MIDI input and edits which of its notes are entered, while a meter and a lamp show
 * what arrives. The device and the thru switch go to the host at once, whereas the filter and the
 * string channels wait in the controls until Apply stores them in the keyboard preferences.
 * BuildControls registers the page as a listener and starts a timer: incoming events raise the
 * meter and light the lamp, and the timer lets both fade.
 */
#include "dialogs/sounds/input_devices_sheet.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "dialogs/sounds/pitch_combo.h"
#include "graphics/gui_bitmap.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/image_static_control.h"
#include "gui/controls/int_edit_control.h"
#include "gui/controls/progress_bar_control.h"
#include "gui/controls/spin_helper.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "sounds/keyboard_preferences.h"
#include "sounds/midi_equipment.h"
#include "sounds/midi_in_event.h"
#include "texts/midi_devices.h"

#include <algorithm>

namespace {

enum Control {
    kList = 107,
    kThru = 109,
    kMeter = 110,
    kLamp = 1058,
    kFirstChannel = 1059,
    kUsesPitch = 1062,
    kUsesVelocity = 1063,
    kUsesDuration = 1064,
    kVelocityLabel = 1065,
    kLowestPitch = 1066,
    kHighestPitch = 1067,
    kVelocity = 1070,
    kDuration = 1071,
    kFourStrings = 1072,
    kSixStrings = 1073,
    kFirstChannelLabel = 1074,
    kDurationUnit = 1077,
    kDurationLabel = 1078,
    kUsesStrings = 1079,
    kChannelArrows = 3000,
};

// What makes sense only while a box is checked.
constexpr struct {
    int box;
    int control;
} kDependents[] = {
    {kUsesPitch, kLowestPitch},     {kUsesPitch, kHighestPitch},
    {kUsesVelocity, kVelocity},     {kUsesVelocity, kVelocityLabel},
    {kUsesDuration, kDuration},     {kUsesDuration, kDurationLabel},
    {kUsesDuration, kDurationUnit}, {kUsesStrings, kFourStrings},
    {kUsesStrings, kSixStrings},    {kUsesStrings, kFirstChannelLabel},
    {kUsesStrings, kFirstChannel},  {kUsesStrings, kChannelArrows},
};

constexpr int kFullLevel = 127;
constexpr int kFallInterval = 50; // ms
// From 127 the meter needs eight ticks, or 400 ms, to fall to zero.
constexpr int kFallStep = 16;
constexpr int kLampTime = 300; // ms
constexpr int kLongestDuration = 32767;
constexpr int kChannels = 16;
constexpr int kSix = 6;
constexpr int kFour = 4;

} // namespace

InputDevicesSheet::InputDevicesSheet(GuiPropertySheet* sheet, MIDISetupHost& host)
    : PropertySheetPage(ResId(741_dialog), sheet, ResId(Texts::InputDevicesPage)), host_(host) {}

InputDevicesSheet::~InputDevicesSheet() {
    // BuildControls starts the timer right after adding the listener, so without a timer there is
    // no listener to remove.
    if (!timer_) return; // never shown
    host_.RemoveInputListener(*this);
}

void InputDevicesSheet::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, static_cast<ListBoxCallback*>(this), kList);
    meter_ = std::make_unique<ProgressBarControl>(this, kMeter);
    meter_->SetRange(0, kFullLevel);
    CheckButton(kThru, host_.IsThru());
    Fill();
    BuildFilter();
    BuildGuitar();
    EnableControls();
    // Events may arrive from here on, and OnMIDIIn uses meter_ and lamp_ without a check, so both
    // must exist by now.
    host_.AddInputListener(*this);
    timer_ = GuiTimer::Start(kFallInterval, *this);
}

void InputDevicesSheet::BuildFilter() {
    const NoteInputFilter& filter = host_.GetKeyboardPreferences().filter;
    lamp_ = std::make_unique<ImageStaticControl>(this, kLamp);
    CheckButton(kUsesVelocity, filter.usesVelocity);
    CheckButton(kUsesDuration, filter.usesDuration);
    CheckButton(kUsesPitch, filter.usesPitch);
    velocity_ = std::make_unique<IntEditControl>(this, nullptr, kVelocity, 0, kFullLevel);
    // Only the lower limits of velocity and duration can be edited; the upper ones stay as they
    // are stored.
    velocity_->SetValue(filter.velocity.minimum);
    duration_ = std::make_unique<IntEditControl>(this, nullptr, kDuration, 0, kLongestDuration);
    duration_->SetValue(filter.duration.minimum);
    auto* const callback = static_cast<ComboBoxCallback*>(this);
    lowest_ = std::make_unique<PitchCombo>(this, kLowestPitch, callback, false);
    highest_ = std::make_unique<PitchCombo>(this, kHighestPitch, callback, false);
    // ShowPitches reads pitches_, so it has to be set first.
    pitches_ = filter.pitch;
    ShowPitches();
}

void InputDevicesSheet::BuildGuitar() {
    const StringChannels& strings = host_.GetKeyboardPreferences().strings;
    // Any number of channels other than six is shown as four strings.
    const bool hasSix = strings.channels.Count() == kSix;
    CheckButton(kUsesStrings, strings.isUsed);
    CheckButton(kFourStrings, !hasSix);
    CheckButton(kSixStrings, hasSix);
    firstChannel_ = std::make_unique<IntEditControl>(this, nullptr, kFirstChannel, 1, kChannels);
    firstChannel_->SetValue(IntListNextValue(strings.channels));
    channelArrows_ = std::make_unique<SpinHelper>(
        this, kChannelArrows, kFirstChannel, SpinHelper::Steps{.minimum = 1, .maximum = kChannels});
}

// Must run after the boxes got their state, since it enables each control by the box that it
// belongs to.
void InputDevicesSheet::EnableControls() {
    for (const auto& dependent : kDependents)
        EnableControl(dependent.control, IsButtonChecked(dependent.box));
}

void InputDevicesSheet::ShowPitches() {
    lowest_->SetPitch(pitches_.minimum);
    // The range ends one past its highest pitch: notes 60 to 72 are kept as {60, 73}, and the
    // combo shows 72.
    highest_->SetPitch(pitches_.maximum - 1);
}

// Reads both combos, whichever of them changed. Unless the lowest pitch is below the highest, the
// choice is undone by showing pitches_ again, which still holds the last accepted pair.
void InputDevicesSheet::OnComboSelectionChanged(GuiComboBox*) {
    if (lowest_->GetPitch() < highest_->GetPitch()) {
        pitches_ = {lowest_->GetPitch(), highest_->GetPitch() + 1};
        return;
    }
    ShowMessageBox(GetHandle(), ResId(Texts::LowestNoteAboveHighest), MB_OK | MB_ICONINFORMATION);
    ShowPitches();
}

bool InputDevicesSheet::Apply() {
    StoreFilter();
    StoreGuitar();
    return true;
}

void InputDevicesSheet::StoreFilter() const {
    NoteInputFilter& filter = host_.GetKeyboardPreferences().filter;
    filter.usesVelocity = IsButtonChecked(kUsesVelocity);
    filter.usesDuration = IsButtonChecked(kUsesDuration);
    filter.usesPitch = IsButtonChecked(kUsesPitch);
    // The limits of an unchecked box are not stored, so the earlier ones are still there when it
    // is used again.
    if (filter.usesVelocity) filter.velocity.minimum = velocity_->GetValue();
    if (filter.usesDuration) filter.duration.minimum = duration_->GetValue();
    if (filter.usesPitch) filter.pitch = pitches_;
}

void InputDevicesSheet::StoreGuitar() const {
    StringChannels& strings = host_.GetKeyboardPreferences().strings;
    strings.isUsed = IsButtonChecked(kUsesStrings);
    // The channels are kept while strings are off, so switching them on later shows the same ones.
    if (!strings.isUsed) return;
    const int count = IsButtonChecked(kSixStrings) ? kSix : kFour;
    // Each string gets a channel of its own: first channel 3 with four strings gives channels 3 to
    // 6.
    IntListFromText(strings.channels, IntRangeText(firstChannel_->GetValue(), count));
}

void InputDevicesSheet::Fill() {
    // Fill can be called from outside before BuildControls has made the list.
    if (!list_) return;
    list_->Clear();
    for (const MIDIInputEquipment& input : GetEquipment().GetInputs()) {
        const int row = list_->AddString(input.model);
        // The current input is recognised by its port. If no device has that port, no row is
        // selected.
        if (input.portId == GetEquipment().GetInputPort()) list_->SetSelection(row);
    }
}

void InputDevicesSheet::OnListSelectionChanged(GuiListBox* list) {
    // OpenInput is not told which device to open, so the choice must be in the equipment before
    // the call. It stays there even if opening fails.
    GetEquipment().ChooseInput(list->GetSelectedText());
    if (!host_.OpenInput())
        ShowMessageBox(GetHandle(), ResId(Texts::InputDeviceInUse), MB_OK | MB_ICONINFORMATION);
}

bool InputDevicesSheet::OnCommand(int id, int code, HWND control) {
    if (id != kThru) {
        // The command may come from one of the boxes in kDependents, so their controls are updated
        // each time.
        EnableControls();
        return PropertySheetPage::OnCommand(id, code, control);
    }
    // Thru is switched at once, and Apply does not touch it.
    host_.SetThru(IsButtonChecked(kThru));
    return true;
}

void InputDevicesSheet::ShowLamp(int picture) {
    lamp_->SetBitmap(&GetCachedBitmap(ResId(picture)));
}

void InputDevicesSheet::OnMIDIIn(const MIDIInEvent& event) {
    // Events only raise the level, so the meter holds the peak until OnTimer lowers it. A control
    // change has its value in the byte where a note has its velocity.
    if (event.IsNoteOn() || event.GetStatus() == kControlChange)
        level_ = std::max(level_, event.GetVelocity());
    meter_->SetPosition(level_);
    if (!event.IsNoteOn()) return;
    // The stored filter decides, so boxes changed on this page affect the lamp only after Apply.
    ShowLamp(host_.GetKeyboardPreferences().filter.RejectsMIDIEvent(event) ? 3299_picture
                                                                           : 3300_picture);
    lampTime_ = kLampTime;
}

void InputDevicesSheet::OnTimer(GuiTimer*) {
    // A note sets 300 ms, which lasts six ticks. The first test stops the countdown afterwards, so
    // the idle picture is set once and not on every tick.
    if (lampTime_ > 0 && (lampTime_ -= kFallInterval) <= 0) ShowLamp(3298_picture);
    if (level_ == 0) return;
    level_ = std::max(level_ - kFallStep, 0);
    meter_->SetPosition(level_);
}
