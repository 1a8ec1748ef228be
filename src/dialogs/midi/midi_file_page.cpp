/*
 * Shows the choices for opening a MIDI file and stores them. BuildControls loads them from
 * options_ and Apply writes them back, with one exception: the box for metronome marks is stored
 * at each click and read again in Activate, so that it agrees with the page beside it, which
 * shares the same options. Paper and house style are left to PageSetupChooser, which is applied
 * last.
 */
#include "dialogs/midi/midi_file_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/page_setup_chooser.h"
#include "document/import/midi_import_options.h"
#include "gui/controls/gui_combo_box.h"
#include "score/options/renotation_options.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"
#include "texts/files.h"
#include "texts/midi_options.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kOutput = 101,
    kShowsTempi = 106,
    kSoundSet = 110,
    kRateOfFile = 1014,
    kOtherRate = 1015,
    kHouseStyle = 1013,
    kVoices = 1047,
    kPaper = 1050,
    kFrameRate = 1051,
    kPortrait = 1120,
    kLandscape = 1121,
    kUsesSoundSet = 115,
};

// BuildControls and Apply both walk this table, so a box that merely mirrors a bool needs no more
// than a row here and its control in the dialog.
constexpr struct {
    int control;
    bool MIDIImportOptions::*value;
} kBoxes[] = {{kUsesSoundSet, &MIDIImportOptions::useThisSoundSet},
              {105, &MIDIImportOptions::oneStavePerTrack},
              {111, &MIDIImportOptions::keepTrackNames},
              {107, &MIDIImportOptions::keepTrackOrder},
              {108, &MIDIImportOptions::importAsTab},
              {112, &MIDIImportOptions::markersAsHitPoints}};

// The stored code is not the row: row 2 holds code 4 and row 4 holds code 2. Apply uses the
// selected row as an index into this table, so the combo box must keep the order of insertion.
constexpr struct {
    int code;
    int text;
} kFrameRates[] = {{0, 4467_text}, {1, 4468_text}, {4, 4469_text}, {5, 4470_text}, {2, 4471_text}};

} // namespace

MIDIFilePage::MIDIFilePage(GuiPropertySheet* sheet, MIDIImportOptions& options)
    : PropertySheetPage(ResId(13500_dialog), sheet, ResId(Texts::SourcePage)), options_(options) {}

MIDIFilePage::~MIDIFilePage() = default;

void MIDIFilePage::BuildControls() {
    soundSets_ = std::make_unique<GuiComboBox>(this, nullptr, kSoundSet);
    for (const auto& type : GetMIDIDeviceTypes().GetAll())
        soundSets_->AddString(type->name);
    // A stored name that is no longer among the device types falls back to the first one.
    if (soundSets_->SelectString(options_.soundSet) < 0) soundSets_->SetSelection(0);
    ListOutputs();
    frameRates_ = std::make_unique<GuiComboBox>(this, nullptr, kFrameRate);
    for (const auto& rate : kFrameRates) {
        const int row = frameRates_->AddString(ResId(rate.text).GetString());
        if (rate.code == options_.frameRate) frameRates_->SetSelection(row);
    }
    // A stored code without a row, such as 3, would leave the box empty, so the first rate is
    // taken.
    if (frameRates_->GetSelection() < 0) frameRates_->SetSelection(0);
    for (const auto& box : kBoxes)
        CheckButton(box.control, options_.*box.value);
    CheckButton(options_.frameRateFromFile ? kRateOfFile : kOtherRate, true);
    CheckButton(kVoices, options_.notation.useMultipleVoices);
    const PageSetupChooser::Controls controls{kPaper, kHouseStyle, kPortrait, kLandscape};
    page_ = std::make_unique<PageSetupChooser>(*this, options_.page, controls);
    // Comes last because it reads the buttons checked above.
    EnableControls();
}

// Those that can be heard. Every row knows its place among all.
void MIDIFilePage::ListOutputs() {
    outputs_ = std::make_unique<GuiComboBox>(this, nullptr, kOutput);
    const EquipmentList& equipment = GetEquipment();
    const MIDIEquipment* const usual = equipment.FindDefault();
    for (int i = 0; const auto& output : equipment.GetOutputs()) {
        // The default output is listed even when it is not marked audible, so it can still be
        // chosen.
        if (output->isAudible || output.get() == usual)
            outputs_->SetItemData(outputs_->AddString(output->GetShownName()), i);
        // Hidden outputs count too: if only outputs 0 and 2 are shown, the second row carries 2,
        // which is what playDevice stores.
        ++i;
    }
    // The device may be hidden or gone; then the first row is selected.
    if (outputs_->SelectItemData(options_.playDevice) < 0) outputs_->SetSelection(0);
}

void MIDIFilePage::EnableControls() {
    EnableControl(kSoundSet, IsButtonChecked(kUsesSoundSet));
    EnableControl(kFrameRate, IsButtonChecked(kOtherRate));
}

// The page beside it has the same box.
void MIDIFilePage::Activate() {
    CheckButton(kShowsTempi, options_.showMetronomeMarks);
}

bool MIDIFilePage::OnCommand(int id, int code, HWND control) {
    // Stored at once rather than in Apply, so that the other page finds the new state when it is
    // activated.
    if (id == kShowsTempi) options_.showMetronomeMarks = IsButtonChecked(kShowsTempi);
    EnableControls();
    return PropertySheetPage::OnCommand(id, code, control);
}

bool MIDIFilePage::Apply() {
    for (const auto& box : kBoxes)
        options_.*box.value = IsButtonChecked(box.control);
    options_.soundSet = soundSets_->GetText();
    options_.notation.useMultipleVoices = IsButtonChecked(kVoices);
    options_.frameRateFromFile = IsButtonChecked(kRateOfFile);
    const int rate = frameRates_->GetSelection();
    // While the rate comes from the file, the rate chosen earlier stays as it was.
    if (!options_.frameRateFromFile && rate >= 0) options_.frameRate = kFrameRates[rate].code;
    const int output = outputs_->GetSelection();
    // The row's item data is stored, not the row itself, because hidden outputs shift the rows.
    // Without a selection it is output 0.
    options_.playDevice = output < 0 ? 0 : static_cast<int32_t>(outputs_->GetItemData(output));
    options_.scoreTemplate = ResId(Texts::BlankPaper);
    page_->Apply();
    return true;
}
