/*
 * Runs the page for a set's name, controllers, sensitivity and storage, and the choice of the
 * output for trying sounds. Fill copies from the dialog's working set into the controls and Store
 * copies back, which the dialog asks for when it saves. The output is different: it goes to the
 * dialog's shared test port as soon as it is selected and isn't part of the set. Apply is the way
 * to saving that first asks about sounds without a group.
 */
#include "dialogs/sounds/sound_set_main.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/sound_set_dialog.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/int_edit_control.h"
#include "sounds/midi_equipment.h"
#include "sounds/sound_set_edits.h"
#include "texts/sound_sets.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace {

enum Control {
    kName = 1003,
    kOutputs = 1016,
    kSensitivity = 1034,
    kStoredAsText = 1053,
    kForSampler = 1054,
};

struct ControllerField {
    int id;
    const WChar* name;
};
// BuildControls makes the edit controls in this order, and Fill and Store pair them with these
// names by index.
constexpr ControllerField kControllers[] = {{1004, u"Reverb"},
                                            {1006, u"SustainOn"},
                                            {1008, u"SustainOff"},
                                            {1010, u"Pan"},
                                            {1012, u"SustainPedal"}};
constexpr int kHighestValue = 127;
// The texts for 1 to 10 must have consecutive ids, here 17528 to 17537.
constexpr int kFirstSensitivityText = 17528; // "1"
constexpr int kHighestSensitivity = 10;

bool HasSoundsWithoutGroup(const MIDIDeviceType& set) {
    return std::ranges::any_of(
        set.GetPatches(), [&](const auto& sound) { return FindGroupOf(set, *sound) == kNoGroup; });
}

} // namespace

SoundSetMain::SoundSetMain(SoundSetDialog& dialog)
    : PropertySheetPage(ResId(107_dialog), &dialog, ResId(Texts::SoundSetDevicePage)),
      dialog_(dialog) {}

SoundSetMain::~SoundSetMain() = default;

void SoundSetMain::BuildControls() {
    name_ = std::make_unique<EditControl>(this, this, kName, GuiControlWindow::TextInput::Yes);
    for (const ControllerField& field : kControllers)
        controllers_.push_back(
            std::make_unique<IntEditControl>(this, nullptr, field.id, 0, kHighestValue));
    outputs_ = std::make_unique<GuiComboBox>(this, this, kOutputs);
    sensitivity_ = std::make_unique<GuiComboBox>(this, nullptr, kSensitivity);
    for (int i = 0; i < kHighestSensitivity; ++i)
        sensitivity_->AddString(ResId(kFirstSensitivityText + i));
    ListOutputs();
    // Comes last because it writes to the controls made above.
    Fill();
}

// Outputs of one name are told apart by their place.
void SoundSetMain::ListOutputs() {
    std::map<String, int> count;
    for (const auto& output : GetEquipment().GetOutputs()) {
        // Outputs without a port can't be tried, so they are left out and don't count for the
        // places either.
        if (output->portId < 0) continue;
        const String place = u" (" + String(outputs_->GetCount() + 1) + u")";
        const String shown = output->GetShownName();
        // Only repeats get a number, that of their row: if the first and third outputs are both
        // called Synth, they show as "Synth" and "Synth (3)".
        const String name = count[shown]++ ? shown + place : shown;
        outputs_->SetItemData(outputs_->AddString(name), output->portId);
    }
    const MIDIEquipment* const heard = GetEquipment().FindDefault();
    // The default output steps in only if the remembered port isn't in the list.
    if (outputs_->SelectItemData(SoundSetDialog::GetTestPort()) < 0 && heard)
        outputs_->SelectItemData(heard->portId);
    // Brings the test port into line with the list, even when nothing is selected: a remembered
    // port that is gone is then replaced by -1.
    OnComboSelectionChanged(outputs_.get());
}

void SoundSetMain::OnComboSelectionChanged(GuiComboBox* combo) {
    const int row = combo->GetSelection();
    SoundSetDialog::SetTestPort(row < 0 ? -1 : static_cast<int>(combo->GetItemData(row)));
}

void SoundSetMain::EditChanged(EditControl* edit) {
    // A name of spaces alone counts as empty, because Store trims it in the same way.
    dialog_.EnableSaving(edit->GetText().Trimmed().IsNotEmpty());
}

void SoundSetMain::Fill() {
    // Reverting calls this for every page, and this one may not have its controls yet.
    // BuildControls fills it later.
    if (!IsCreated()) return;
    const MIDIDeviceType& set = dialog_.GetSet();
    name_->SetText(set.name);
    for (size_t i = 0; i < std::size(kControllers); ++i)
        controllers_[i]->SetValue(set.GetController(kControllers[i].name));
    // Rows count from 0 and sensitivities from 1, so 1 selects the first row.
    sensitivity_->SetSelection(set.sensitivity - 1);
    CheckButton(kStoredAsText, set.isStoredAsText);
    CheckButton(kForSampler, set.isForSampler);
}

void SoundSetMain::Store() {
    // Without controls nothing here was edited, and the working set already has the right values.
    if (!IsCreated()) return;
    MIDIDeviceType& set = dialog_.GetSet();
    set.name = name_->GetText().Trimmed();
    for (size_t i = 0; i < std::size(kControllers); ++i)
        set.SetController(kControllers[i].name, controllers_[i]->GetValue());
    // No selection gives -1, which is raised to 0 and so stored as 1, the lowest.
    set.sensitivity = std::max(sensitivity_->GetSelection(), 0) + 1;
    set.isStoredAsText = IsButtonChecked(kStoredAsText);
    set.isForSampler = IsButtonChecked(kForSampler);
}

bool SoundSetMain::Apply() {
    // Ends the cell edit before the sounds are looked at, so the question is about their final
    // state. Save ends it again for callers that come to it directly.
    if (!dialog_.EndCellEdit()) return false;
    if (HasSoundsWithoutGroup(dialog_.GetSet()) &&
        !dialog_.AskYesNo(ResId(Texts::SoundsWithoutGroup)))
        return false;
    return dialog_.Save();
}
