/*
 * Shows the note spacing of a part, together with a few engraving rules, and stores them when the
 * dialog is accepted. Tables tie the id of each control to the member, or the getter and setter,
 * behind it, and BuildControls and Apply both walk through them. fields_ holds the edit controls
 * without their ids, so both must go through kDistances first and then kRules. Apply checks the
 * note values before it begins an edit, so a refusal changes nothing and the dialog stays open.
 */
#include "dialogs/layout/spacing_table_dialog.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "texts/layout.h"

namespace {

enum Control {
    kBetweenLyrics = 615,
    kIncludeLyrics = 1000,
    kFirstOverhang = 1002,
    kHyphens = 1007,
    kVoiceConflicts = 1008,
};

struct DistanceField {
    int id;
    int16_t SpacingRuleValues::*value;
};
// The order of the rows sets the place of each control in fields_; the ids need not ascend.
constexpr DistanceField kDistances[] = {
    {100, &SpacingRuleValues::DefaultBarRestWidth},
    {101, &SpacingRuleValues::DefaultStartOfBarGap},
    {102, &SpacingRuleValues::Minimum},
    {103, &SpacingRuleValues::Sixteenth},
    {104, &SpacingRuleValues::Eighth},
    {105, &SpacingRuleValues::Quarter},
    {106, &SpacingRuleValues::Half},
    {107, &SpacingRuleValues::Whole},
    {108, &SpacingRuleValues::DoubleWhole},
    {111, &SpacingRuleValues::MinSpaceAroundNote},
    {112, &SpacingRuleValues::MinSpaceBeforeAccidental},
    {116, &SpacingRuleValues::HookWidth},
    {120, &SpacingRuleValues::MinSpaceAroundLegerLine},
    {119, &SpacingRuleValues::MinSpaceAtStartOfBar},
    {110, &SpacingRuleValues::MinSpaceAtEndOfBar},
    {117, &SpacingRuleValues::SpaceAroundGraceNote},
    {118, &SpacingRuleValues::ExtraSpaceAfterLastGraceNote},
};

struct CheckField {
    int id;
    bool SpacingRuleValues::*value;
};
constexpr CheckField kChecks[] = {
    {kIncludeLyrics, &SpacingRuleValues::IncludeLyrics},
    {kFirstOverhang, &SpacingRuleValues::AllowFirstLyricOverhang},
    {kHyphens, &SpacingRuleValues::AllowSpaceForHyphen},
    {kVoiceConflicts, &SpacingRuleValues::AllowSpaceForVoiceConflicts},
};

// Engraving rules that decide about spacing too, which all parts share.
struct RuleField {
    int id;
    const int16_t& (MusicOptions::*get)() const;
    void (MusicOptions::*set)(const int16_t&, const EditContext&);
};
// Unlike the distances, these are read from and written to MusicOptions, and their controls come
// after those of kDistances in fields_.
constexpr RuleField kRules[] = {
    {kBetweenLyrics, &MusicOptions::GetSpaceBetweenLyrics, &MusicOptions::SetSpaceBetweenLyrics},
    {613, &MusicOptions::GetMinTieSpacing, &MusicOptions::SetMinTieSpacing},
    {614, &MusicOptions::GetMinTieSpacingChords, &MusicOptions::SetMinTieSpacingChords},
};

// Equal values fail too: a quarter with the same space as an eighth is refused. Minimum must be
// smaller than the space of a sixteenth.
bool AreInOrder(const SpacingRuleValues& values) {
    return values.DoubleWhole > values.Whole && values.Whole > values.Half &&
           values.Half > values.Quarter && values.Quarter > values.Eighth &&
           values.Eighth > values.Sixteenth && values.Sixteenth > values.Minimum;
}

} // namespace

SpacingTableDialog::SpacingTableDialog(GuiWindow* parent, Music& music, const PartSelection& part)
    : GuiDialog(ResId(1300_dialog), parent), music_(music), part_(part) {}

SpacingTableDialog::~SpacingTableDialog() = default;

void SpacingTableDialog::BuildControls() {
    const SpacingRuleValues values = music_.GetHouseStyle().Spacing().GetValues(part_);
    const auto add = [&](int id, int16_t value) {
        // No callback is given: what is typed stays in the control until Apply reads it.
        fields_.push_back(std::make_unique<SpaceEdit>(this, nullptr, id, value));
    };
    for (const DistanceField& field : kDistances)
        add(field.id, values.*field.value);
    for (const RuleField& field : kRules)
        add(field.id, (music_.GetEngravingRules().*field.get)());
    for (const CheckField& field : kChecks)
        CheckButton(field.id, values.*field.value);
    EnableLyrics();
}

void SpacingTableDialog::EnableLyrics() {
    // These settings matter when lyrics count in the spacing. Disabled controls keep their
    // contents, and Apply stores them all the same.
    for (const int id : {kFirstOverhang, kHyphens, kBetweenLyrics})
        EnableControl(id, IsButtonChecked(kIncludeLyrics));
}

// False, after telling why, when longer notes would not get more room.
bool SpacingTableDialog::Apply() {
    SpacingTable& table = music_.GetHouseStyle().Spacing();
    const SpacingRuleValues old = table.GetValues(part_);
    // Starts as a copy, so that members without a control here keep their values.
    SpacingRuleValues values = old;
    // Runs on through both loops over fields_: the 17 distances take 0 to 16, and the three rules
    // 17 to 19. A row added to kDistances needs no change here.
    size_t next = 0;
    for (const DistanceField& field : kDistances)
        values.*field.value = fields_[next++]->GetValue();
    for (const CheckField& field : kChecks)
        values.*field.value = IsButtonChecked(field.id);
    if (!AreInOrder(values)) {
        ShowMessage(ResId(Texts::LongerNoteNeedsMoreRoom).GetString());
        return false;
    }

    const ScopedEdit edit(music_, ResId(Texts::ChangeNoteSpacing).GetString(), part_.part);
    // Unchanged values are not written, so that they add no action to the edit.
    if (!(values == old)) table.SetValues(values, edit);
    for (const RuleField& field : kRules)
        (music_.GetEngravingRules().*field.set)(fields_[next++]->GetValue(), edit);
    // With no action recorded nothing has changed, so redrawing and new spacing are spared. It
    // still counts as success and lets the dialog close.
    if (edit.GetActionCount() == 0) return true;
    edit.Changes().RedrawAllStaves();
    edit.Changes().SetSpacingChanged(true);
    return true;
}

bool SpacingTableDialog::OnCommand(int id, int code, HWND control) {
    // The fields for lyrics follow the check box at once, before the base class gets the command.
    if (id == kIncludeLyrics) EnableLyrics();
    return GuiDialog::OnCommand(id, code, control);
}

void SpacingTableDialog::Accept() {
    if (Apply()) EndModal(true);
}
