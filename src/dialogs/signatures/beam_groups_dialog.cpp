/*
 * Edits beam groups in five rows of text, from quavers down to the subgroups of demisemiquavers. A
 * row is either the user's own or derived from the rows above it, so rows are worked through from
 * top to bottom. Typing or ticking a box derives the other rows anew, and Accept checks the rows
 * before it builds the result from them. Accepted groups are remembered by time signature and
 * offered again while the program runs.
 */
#include "dialogs/signatures/beam_groups_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/dialogs.h"

#include <algorithm>
#include <vector>

namespace {

// Ties one line of the dialog to the groups or subgroups of one level, with the ids of its
// controls.
struct Row {
    BeamGroups::Level level;
    bool isSubGroups;
    int check; // 0: always the user's own
    int field;
    int label;
};
// The order matters: a row is derived from those before it, and a level's subgroups come straight
// after its groups.
constexpr Row kRowTable[] = {
    {BeamGroups::Quavers, false, 0, 1000, 1017},
    {BeamGroups::SemiQuavers, false, 1012, 1003, 1018},
    {BeamGroups::SemiQuavers, true, 1013, 1002, 1019},
    {BeamGroups::DemiSemiQuavers, false, 1014, 1001, 1020},
    {BeamGroups::DemiSemiQuavers, true, 1015, 1004, 1021},
};

enum Flag { kRestAtEdge = 1005, kRestInMiddle = 1007, kSeparateTuplets = 1009 };

const BeamGroups::Groups& GroupsOf(const BeamGroups& groups, const Row& row) {
    return row.isSubGroups ? groups.GetSubGroups(row.level) : groups.GetGroups(row.level);
}

// Counts the notes of a level that fill the bar: 6/8 has 8 * 6 / 8 = 6 quavers and 12 semiquavers.
// The division rounds down, so 3/16 shows 1 quaver, but that row is disabled. The level is used as
// an index into the values.
int NotesInBar(const BeamGroups& groups, BeamGroups::Level level) {
    constexpr int values[] = {8, 16, 32};
    return values[level] * groups.Top() / groups.Bottom();
}

// Of this run of the program, one for each time signature.
std::vector<BeamGroups>& Remembered() {
    // Made at the first call and never deleted, so it can be used until the program ends.
    static auto* const groups = new std::vector<BeamGroups>;
    return *groups;
}

std::vector<BeamGroups>::iterator FindRemembered(int top, int bottom) {
    return std::ranges::find_if(Remembered(), [&](const BeamGroups& each) {
        return each.Top() == top && each.Bottom() == bottom;
    });
}

// A numerator written as a sum, such as "3+2", tells its own grouping and wins over what is
// remembered. A plain "5" takes the groups accepted last for that time signature, if there are
// some.
BeamGroups FirstGroups(const String& numerator, int bottom) {
    const BeamGroups usual = BeamGroups::OfNumerator(numerator, bottom);
    const auto found = FindRemembered(usual.Top(), bottom);
    const bool isSum = numerator.FindFirst(u'+') >= 0;
    return isSum || found == Remembered().end() ? usual : *found;
}

void Remember(const BeamGroups& groups) {
    const auto found = FindRemembered(groups.Top(), groups.Bottom());
    if (found != Remembered().end())
        *found = groups;
    else
        Remembered().push_back(groups);
}

} // namespace

BeamGroupsDialog::BeamGroupsDialog(GuiWindow* parent, const String& numerator, int bottom)
    : GuiDialog(ResId(161_dialog), parent), groups_(FirstGroups(numerator, bottom)) {}

BeamGroupsDialog::BeamGroupsDialog(GuiWindow* parent, const BeamGroups& groups)
    : GuiDialog(ResId(161_dialog), parent), groups_(groups), isForSelection_(true) {}

// Rows above the first do not apply to the time signature: 6/8 starts at row 0, 3/16 at row 1 and
// 3/32 at row 3. For still shorter units it gives kRows, so the loops that start here do nothing.
int BeamGroupsDialog::FirstRow() const {
    if (groups_.Bottom() <= 8) return 0;
    if (groups_.Bottom() == 16) return 1;
    return groups_.Bottom() == 32 ? 3 : kRows;
}

void BeamGroupsDialog::BuildControls() {
    SetText(ResId(isForSelection_ ? Texts::BeamGroupsOfSelection : Texts::BeamGroups).GetString());
    const EditMask mask(u"1234567890, ;:.+"_s);
    for (int i = 0; i < kRows; ++i) {
        const Row& row = kRowTable[i];
        fields_[i] = std::make_unique<MaskedEditControl>(this, this, row.field, mask);
        SetControlText(row.label, String(NotesInBar(groups_, row.level)));
    }
    CheckButton(kRestAtEdge, groups_.AllowRestBeamAtGroupStartEnd());
    CheckButton(kRestInMiddle, groups_.AllowRestBeamOverGroupMiddle());
    CheckButton(kSeparateTuplets, groups_.SeparateTupletsFromAdjacentNotes());
    // A row is the user's own when it is not what follows from the rows above.
    for (int i = FirstRow(); i < kRows; ++i) {
        const BeamGroups::Groups& groups = GroupsOf(groups_, kRowTable[i]);
        // DeriveRow reads the fields above, so each row must be shown before the next one is
        // compared. The first row has nothing to follow from and is always the user's own.
        isCustom_[i] = i == FirstRow() || groups != DeriveRow(i);
        ShowRow(i, groups);
    }
    EnableRows();
}

void BeamGroupsDialog::EnableRows() {
    for (int i = 0; i < kRows; ++i) {
        const Row& row = kRowTable[i];
        EnableControl(row.field, isCustom_[i]);
        EnableControl(row.label, isCustom_[i]);
        if (!row.check) continue;
        CheckButton(row.check, isCustom_[i]);
        // The first row in use cannot be handed over to derivation, so its box stays disabled, as
        // do those of the rows before it.
        EnableControl(row.check, i > FirstRow());
    }
}

void BeamGroupsDialog::ShowRow(int row, const BeamGroups::Groups& groups) {
    // Setting the text may call EditChanged, which must not start another derivation in the middle
    // of this one.
    isDeriving_ = true;
    fields_[row]->SetText(BeamGroups::ToText(groups));
    isDeriving_ = false;
}

// Each accepted separator becomes a comma before parsing, so "3+3+2" and "3 3 2" both read as
// "3,3,2".
BeamGroups::Groups BeamGroupsDialog::ReadRow(int row) const {
    String text = fields_[row]->GetText();
    for (const WChar separator : {u' ', u';', u':', u'.', u'+'})
        text = text.Replace(separator, u',');
    return BeamGroups::FromText(text);
}

// As the first rows tell them.
BeamGroups BeamGroupsDialog::ReadRows(int count) const {
    // Rows from count on keep what the constructor gives them. SetLevel takes groups and subgroups
    // together, so the half that the row does not tell is passed back unchanged.
    BeamGroups groups(groups_.Top(), groups_.Bottom());
    for (int i = FirstRow(); i < count; ++i) {
        const Row& row = kRowTable[i];
        if (row.isSubGroups)
            groups.SetLevel(row.level, groups.GetGroups(row.level), ReadRow(i));
        else
            groups.SetLevel(row.level, ReadRow(i), groups.GetSubGroups(row.level));
    }
    return groups;
}

// Only the rows before this one are read, so its own text has no influence on the result.
BeamGroups::Groups BeamGroupsDialog::DeriveRow(int row) const {
    const BeamGroups above = ReadRows(row);
    const BeamGroups::Level level = kRowTable[row].level;
    return kRowTable[row].isSubGroups ? above.DeriveSubGroups(level) : above.DeriveGroups(level);
}

void BeamGroupsDialog::DeriveRows() {
    // Goes downwards because a derived row may be the source of the next. Rows that are the user's
    // own are left alone, but still count for those below.
    for (int i = FirstRow() + 1; i < kRows; ++i)
        if (!isCustom_[i]) ShowRow(i, DeriveRow(i));
}

void BeamGroupsDialog::EditChanged(EditControl*) {
    // Before the dialog is visible, BuildControls fills the rows itself and not all of them have
    // their text yet.
    if (!isDeriving_ && IsVisible()) DeriveRows();
}

bool BeamGroupsDialog::FillsBar() {
    for (int i = FirstRow(); i < kRows; ++i) {
        // Derived rows are checked as well. The first row that fails shows the message and keeps
        // the dialog open.
        if (groups_.GroupsFillBar(ReadRow(i), kRowTable[i].level)) continue;
        ShowMessage(ResId(Texts::GroupsDoNotFillBar).GetString());
        return false;
    }
    return true;
}

// Only subgroups that the user wrote are checked. The row before them holds the groups of the same
// level, so row 2 is compared with row 1, and row 4 with row 3.
bool BeamGroupsDialog::IsSplitExactly() {
    for (int i = FirstRow() + 1; i < kRows; ++i) {
        const Row& row = kRowTable[i];
        if (!row.isSubGroups || !isCustom_[i] ||
            BeamGroups::SubGroupsFitGroups(ReadRow(i - 1), ReadRow(i)))
            continue;
        const int name = row.level == BeamGroups::SemiQuavers ? Texts::SemiquaverSubgroups
                                                              : Texts::DemisemiquaverSubgroups;
        ShowMessage(ResId(Texts::GroupsMustSplitExactly).GetString() + u' ' +
                    ResId(name).GetString() + u' ' + ResId(Texts::DoNotFitGroupsAbove).GetString());
        return false;
    }
    return true;
}

void BeamGroupsDialog::Accept() {
    if (!FillsBar() || !IsSplitExactly()) return;
    // Builds fresh groups from the fields, which know nothing of the three check boxes; these are
    // therefore set afterwards.
    groups_ = ReadRows(kRows);
    groups_.SetAllowRestBeamAtGroupStartEnd(IsButtonChecked(kRestAtEdge));
    groups_.SetAllowRestBeamOverGroupMiddle(IsButtonChecked(kRestInMiddle));
    groups_.SetSeparateTupletsFromAdjacentNotes(IsButtonChecked(kSeparateTuplets));
    Remember(groups_);
    EndModal(true);
}

bool BeamGroupsDialog::OnCommand(int id, int code, HWND control) {
    const auto* const row = std::ranges::find(kRowTable, id, &Row::check);
    // Row 0 has no box and carries 0, so an id of 0 would find it and has to be turned away here.
    if (row == std::end(kRowTable) || !id) return GuiDialog::OnCommand(id, code, control);
    isCustom_[row - kRowTable] = IsButtonChecked(id);
    // A row whose box was just cleared is overwritten with derived groups. One whose box was just
    // ticked keeps its text as a start for editing.
    DeriveRows();
    EnableRows();
    return false;
}
