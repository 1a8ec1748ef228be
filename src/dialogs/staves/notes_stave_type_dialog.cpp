/*
 * Moves the settings for notes, rests and stems between the draft and the page. BuildControls
 * fills the controls from the draft, and Apply writes them all back, those that are disabled
 * included. In between, OnCommand only enables or disables the fields for extended stems; the
 * draft stays untouched until Apply.
 */
#include "dialogs/staves/notes_stave_type_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/staves/stave_type_draft.h"
#include "gui/controls/spin_helper.h"
#include "texts/signs.h"

#include <algorithm>

namespace {

enum Control {
    kStemsOutside = 136,
    kStemsAtNotes = 142,
    kBeams = 144,
    kBeamArrows = 145,
    kGap = 148,
    kClipsStems = 150,
};

constexpr int kMostBeams = 6;

constexpr struct {
    int button;
    bool StaveType::*value;
} kSwitches[] = {
    {103, &StaveType::LegerLines},
    {104, &StaveType::BarRests},
    {121, &StaveType::ShowRhythms},
    {132, &StaveType::ArticulationsAbove},
    {134, &StaveType::LevelBeams},
    {kStemsOutside, &StaveType::StemsAboveOrBelowStave},
    {kClipsStems, &StaveType::ClipExtendedStemsInsideExtraGap},
};

// If the stored mode is none of these, no button is checked, and Apply then leaves the mode as it
// was.
constexpr struct {
    int button;
    int32_t mode;
} kStemModes[] = {
    {131, StaveType::StemsNormal},
    {151, StaveType::StemsUp},
    {153, StaveType::AllVoice1StemsUp},
    {152, StaveType::AllVoice1StemsDown},
};

} // namespace

NotesStaveTypeDialog::NotesStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft)
    : PropertySheetPage(ResId(1804_dialog), sheet, ResId(Texts::NotesAndRestsPage).GetString()),
      draft_(draft) {}

// Here because unique_ptr needs the complete SpinHelper and SpaceEdit to delete them.
NotesStaveTypeDialog::~NotesStaveTypeDialog() = default;

void NotesStaveTypeDialog::BuildControls() {
    const StaveType& type = draft_.Get();
    for (const auto& [button, value] : kSwitches)
        CheckButton(button, type.*value);
    // The counterpart of kStemsOutside. It has no row in kSwitches, since its state is just the
    // opposite of that value, and Apply doesn't read it.
    CheckButton(kStemsAtNotes, !type.StemsAboveOrBelowStave);
    for (const auto& [button, mode] : kStemModes)
        CheckButton(button, type.Stems == mode);
    SetControlText(kBeams, String(static_cast<int>(type.NumBeamsToAllowOnExtendedStem)));
    beams_ = std::make_unique<SpinHelper>(this, kBeamArrows, kBeams,
                                          SpinHelper::Steps{.minimum = 0, .maximum = kMostBeams});
    gap_ = std::make_unique<SpaceEdit>(this, nullptr, kGap, type.ExtraGapToAllowOnExtendedStem);
    // Comes last, as it goes by the state of the button and not by the draft.
    EnableExtendedStems();
}

void NotesStaveTypeDialog::EnableExtendedStems() {
    for (const int id : {kClipsStems, kBeams, kBeamArrows, kGap})
        EnableControl(id, IsButtonChecked(kStemsOutside));
}

bool NotesStaveTypeDialog::OnCommand(int id, int, HWND) {
    if (id == kStemsOutside || id == kStemsAtNotes) EnableExtendedStems();
    return false;
}

bool NotesStaveTypeDialog::Apply() {
    StaveType& type = draft_.Get();
    for (const auto& [button, value] : kSwitches)
        type.*value = IsButtonChecked(button);
    for (const auto& [button, mode] : kStemModes)
        if (IsButtonChecked(button)) type.Stems = mode;
    // An empty field keeps the old number. The arrows stop at 0 and 6, but the text can be typed,
    // so it is clamped here as well: 9 becomes 6.
    if (const String beams = GetControlText(kBeams); beams.IsNotEmpty())
        type.NumBeamsToAllowOnExtendedStem =
            static_cast<int16_t>(std::clamp(beams.ToInt(), 0, kMostBeams));
    type.ExtraGapToAllowOnExtendedStem = gap_->GetValue();
    return true;
}
