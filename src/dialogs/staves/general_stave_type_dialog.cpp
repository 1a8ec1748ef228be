/*
 * Moves the general settings of a stave type between the draft and the page's fields.
 * BuildControls fills the fields and Apply reads them back, both by way of the same tables of
 * control ids and member pointers. The number of lines takes another path: EditChanged puts it in
 * the draft while it is typed, so Apply leaves it out.
 */
#include "dialogs/staves/general_stave_type_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/staves/stave_type_draft.h"
#include "texts/signs.h"

#include <algorithm>
#include <cstdint>

namespace {

enum Control { kBarlineDy = 107, kLines = 108, kSeparation = 109, kName = 111 };

// Read by both BuildControls and Apply, so a further switch needs just a row here.
constexpr struct {
    int button;
    bool StaveType::*value;
} kSwitches[] = {
    {100, &StaveType::InitialClef},   {101, &StaveType::Bracket},  {102, &StaveType::InitBarline},
    {105, &StaveType::KeySignatures}, {110, &StaveType::Barlines}, {119, &StaveType::Default},
    {120, &StaveType::Hiding},
};

constexpr struct {
    int field;
    int16_t StaveType::*value;
} kDistances[] = {
    {kSeparation, &StaveType::StaveLineSeparation},
    {kBarlineDy, &StaveType::BarlineDy},
};

} // namespace

GeneralStaveTypeDialog::GeneralStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft)
    : PropertySheetPage(ResId(1110_dialog), sheet, ResId(Texts::GeneralStaveTypePage).GetString()),
      draft_(draft) {}

void GeneralStaveTypeDialog::BuildControls() {
    const StaveType& type = draft_.Get();
    SetControlText(kName, type.GetName());
    SetControlText(kLines, String(static_cast<int>(type.StaveLines)));
    for (const auto& [field, value] : kDistances)
        SetControlText(field, String(static_cast<int>(type.*value)));
    for (const auto& [button, value] : kSwitches)
        CheckButton(button, type.*value);
    // Made after the field has its text; EditChanged reads through this pointer, which is null
    // until now.
    lines_ = std::make_unique<EditControl>(this, this, kLines);
}

// An empty field is one in which another number is about to be typed.
void GeneralStaveTypeDialog::EditChanged(EditControl*) {
    if (const String text = lines_->GetText(); text.IsNotEmpty()) draft_.SetLines(text.ToInt());
}

bool GeneralStaveTypeDialog::Apply() {
    StaveType& type = draft_.Get();
    type.SetName(GetControlText(kName));
    for (const auto& [field, value] : kDistances) {
        const String text = GetControlText(field);
        const int typed = text.ToInt();
        // A 0 may be a typed zero or no number at all, and the digit tells them apart. A number
        // too large is cut to the field's 16 bits, 40000 to 32767.
        if (typed == 0 && !text.Contains(u"0")) continue; // no number: the old one holds
        type.*value = static_cast<int16_t>(std::clamp<int>(typed, INT16_MIN, INT16_MAX));
    }
    for (const auto& [button, value] : kSwitches)
        type.*value = IsButtonChecked(button);
    return true;
}
