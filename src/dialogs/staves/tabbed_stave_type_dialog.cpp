/*
 * Shows one string of a tablature at a time and tunes it. A click on the stave sets string_,
 * ShowString brings its pitch and spelling into the fields, and a change there goes through
 * TuneString into the draft at once. The switches for the look of the frets are written to the
 * draft only by Apply.
 */
#include "dialogs/staves/tabbed_stave_type_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/pitch_combo.h"
#include "dialogs/staves/stave_type_draft.h"
#include "score/notes/note.h"
#include "texts/signs.h"

#include <algorithm>

namespace {

enum Control {
    kStrings = 112,
    kPitch = 118,
    kNumbers = 123,
    kLetters = 124,
    kSharps = 154,
    kFlats = 155,
};

// Ties each check box to a member of StaveType; BuildControls reads through this table and Apply
// writes through it, so a new switch needs only a line here.
constexpr struct {
    int button;
    bool StaveType::*value;
} kSwitches[] = {
    {kNumbers, &StaveType::AsNumbers},
    {125, &StaveType::NotesOnSpaces},
    {106, &StaveType::WhiteBehindTabNotes},
    {129, &StaveType::DrawStemsBetweenTabChordNotes},
};

} // namespace

TabbedStaveTypeDialog::TabbedStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft)
    : PropertySheetPage(ResId(1130_dialog), sheet, ResId(Texts::TablaturePage).GetString()),
      draft_(draft) {}

TabbedStaveTypeDialog::~TabbedStaveTypeDialog() = default;

void TabbedStaveTypeDialog::BuildControls() {
    const StaveType& type = draft_.Get();
    strings_ = std::make_unique<TabbedStaveControl>(this, kStrings, type, this);
    pitch_ = std::make_unique<PitchCombo>(this, kPitch, this, false);
    for (const auto& [button, value] : kSwitches)
        CheckButton(button, type.*value);
    // Not in the table, because it is the opposite of AsNumbers and has no value of its own.
    CheckButton(kLetters, !type.AsNumbers);
    ShowString();
}

// The number of strings may be another one now.
void TabbedStaveTypeDialog::Activate() {
    const int count = static_cast<int>(draft_.Get().GetTuning()->size());
    // With string_ at 5 and 4 strings left, the last one (3) is selected. The inner max keeps the
    // upper bound at 0 when there are no strings, since std::clamp must not get an upper bound
    // below the lower.
    string_ = std::clamp(string_, 0, std::max(count - 1, 0));
    strings_->SetStaveType(draft_.Get());
    ShowString();
}

void TabbedStaveTypeDialog::TabStringClicked(int string) {
    string_ = string;
    ShowString();
}

void TabbedStaveTypeDialog::SetSpelling(bool usesFlats) {
    CheckButton(kSharps, !usesFlats);
    CheckButton(kFlats, usesFlats);
    pitch_->SetUseFlats(usesFlats);
}

void TabbedStaveTypeDialog::ShowString() {
    const StaveType& type = draft_.Get();
    const bool isThere = string_ < static_cast<int>(type.GetTuning()->size());
    pitch_->Enable(isThere);
    if (!isThere) return;
    const auto string = static_cast<size_t>(string_);
    const int pitch = (*type.GetTuning())[string];
    // A pitch below the natural one of its step is spelt with a flat: pitch 58 on a step whose
    // natural pitch is 59 gives flats, 59 or 60 gives sharps.
    SetSpelling(pitch < NaturalPitch(type.GetDiatonicTuning()[string]));
    pitch_->SetPitch(pitch);
    strings_->SelectString(string_);
}

void TabbedStaveTypeDialog::TuneString() {
    if (string_ >= static_cast<int>(draft_.Get().GetTuning()->size())) return;
    draft_.SetString(string_, pitch_->GetPitch(), pitch_->GetDiatonicStep());
    strings_->Invalidate();
}

void TabbedStaveTypeDialog::OnComboSelectionChanged(GuiComboBox*) {
    TuneString();
}

bool TabbedStaveTypeDialog::OnCommand(int id, int, HWND) {
    if (id != kSharps && id != kFlats) return false;
    // The spelling has to change first: TuneString then reads the step from the combo box along
    // with the pitch.
    SetSpelling(id == kFlats);
    TuneString();
    return false;
}

bool TabbedStaveTypeDialog::Apply() {
    for (const auto& [button, value] : kSwitches)
        draft_.Get().*value = IsButtonChecked(button);
    return true;
}
