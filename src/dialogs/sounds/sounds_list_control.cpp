/*
 * Shows each sound of a set as a grid row and writes what is edited there back into the set. A row
 * number is also the index in the set's list of sounds, so ShowSounds has to rebuild the rows once
 * sounds have been removed. Typed text passes through ParseSpinValue and ChangeSound on a copy of
 * the sound, and CellEdited stores that copy only if no message comes back. Button cells go
 * through CheckToggled to a dialog instead. EndCellEdit tells the page whether the edit was
 * accepted.
 */
#include "dialogs/sounds/sounds_list_control.h"

#include "core/resources/res_id.h"
#include "core/text/chars.h"
#include "dialogs/sounds/channel_assignment_dialog.h"
#include "dialogs/sounds/note_names_dialog.h"
#include "dialogs/sounds/program_numbers.h"
#include "gui/controls/gui_combo_box.h"
#include "sounds/sound_set_edits.h"
#include "texts/sound_sets.h"

#include <algorithm>

namespace {

// Used as indexes of the columns, so the order has to match kColumns.
enum Column { BankHigh, BankLow, Program, Name, Channels, Group, Notes };

const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::BankColumn, 50, ListCellKind::Number},
    {Texts::LowBankColumn, 50, ListCellKind::Number},
    {Texts::ProgramColumn, 55, ListCellKind::Number},
    {Texts::SoundNameColumn, 150, ListCellKind::Text},
    {Texts::ChannelsColumn, 70, ListCellKind::Button},
    {Texts::GroupColumn, 120, ListCellKind::Choice},
    {Texts::DrumsColumn, 75, ListCellKind::Button, false, Texts::DrumsColumn},
};

// Lies below the lowest limit of every number column (-1 for banks, 0 or 1 for programs), so text
// without a digit fails the range check.
constexpr int kNoNumber = -1000; // refused wherever it is typed
constexpr int kNoBank = -1; // as it is edited
constexpr int kHighestNumber = 127;

// Masks that have a name; the others are "some".
struct MaskName {
    // Bit 0 is channel 1: 0x0200 is bit 9 and so channel 10, and 0xfdff is every bit but that one.
    uint16_t mask;
    int text;
};
constexpr MaskName kMaskNames[] = {{0xffff, Texts::AllChannels},
                                   {0x0200, Texts::OnlyChannel10},
                                   {0xfdff, Texts::AllButChannel10},
                                   {0, Texts::NoChannels}};

String NameOfChannels(uint16_t mask) {
    // Only the whole mask counts: 0x0200 has a name, 0x0201 hasn't and reads as some channels.
    const auto* const found = std::ranges::find(kMaskNames, mask, &MaskName::mask);
    return ResId(found == std::end(kMaskNames) ? Texts::SomeChannels : found->text);
}

// Expects a number whose range has been checked, so that the cast gets 0 to 127 only.
uint8_t ToBank(int number) {
    return number == kNoBank ? MIDIPatch::kNoBank : static_cast<uint8_t>(number);
}

bool IsWithin(int number, int lowest, int highest) {
    return number >= lowest && number <= highest;
}

} // namespace

SoundsListControl::SoundsListControl(EventWindow* page, int id, ListViewControlCallback* listener,
                                     MIDIDeviceType& set)
    : VellomarListViewControl(page, id, listener, kColumns, true), set_(set) {}

void SoundsListControl::ShowSounds() {
    ClearItems();
    for (int row = 0; row < static_cast<int>(set_.GetPatches().size()); ++row) {
        InsertItem(row, row);
        ShowSound(row);
    }
}

// The row must be in the grid already. Programs are stored from 0: a stored 4 reads 5 in a set
// that counts from 1.
void SoundsListControl::ShowSound(int row) {
    const MIDINamedPatch& sound = *set_.GetPatches()[static_cast<size_t>(row)];
    const int group = FindGroupOf(set_, sound);
    SetItemText(row, BankHigh, BankNumberText(sound.bankHigh));
    SetItemText(row, BankLow, BankNumberText(sound.bankLow));
    SetItemText(row, Program, String(sound.program + (set_.countsProgramsFrom0 ? 0 : 1)));
    SetItemText(row, Name, sound.name);
    SetItemText(row, Channels, NameOfChannels(sound.channelMask));
    SetItemText(row, Group,
                group == kNoGroup ? String() : set_.GetGroups()[static_cast<size_t>(group)].name);
}

void SoundsListControl::SelectSound(int row) {
    SelectItem(row); // which scrolls to it
    SelectCellAndNotify(row, Name);
}

bool SoundsListControl::EndCellEdit() {
    // Cleared first because CellEdited only raises it; an older refusal would otherwise be
    // reported again.
    wasRefused_ = false;
    CommitEdit();
    return !wasRefused_;
}

void SoundsListControl::FillCellCombo(GuiComboBox* combo, int, int) {
    for (const PatchGroup& group : set_.GetGroups())
        combo->AddString(group.name);
}

// Programs run from 0 to 127 or from 1 to 128, banks from -1, which FormatSpinValue turns into the
// text for no bank.
void SoundsListControl::GetCellSpinRange(int column, int, int& minimum, int& maximum, int& step) {
    const int first = set_.countsProgramsFrom0 ? 0 : 1;
    minimum = column == Program ? first : kNoBank;
    maximum = column == Program ? kHighestNumber + first : kHighestNumber;
    step = 1;
}

String SoundsListControl::FormatSpinValue(int value) {
    return value < 0 ? BankNumberText(MIDIPatch::kNoBank) : String(value);
}

int SoundsListControl::ParseSpinValue(const String& text) {
    if (text.EqualsNoCase(BankNumberText(MIDIPatch::kNoBank))) return kNoBank;
    return std::ranges::any_of(text, IsDigitChar) ? text.ToInt() : kNoNumber;
}

// Answers the message that says why it can't be.
int SoundsListControl::ChangeSound(MIDINamedPatch& sound, int column, const String& text) const {
    // ParseSpinValue overrides a method that isn't const, hence the cast; it changes nothing in
    // the object.
    const int number = const_cast<SoundsListControl*>(this)->ParseSpinValue(text);
    const int first = set_.countsProgramsFrom0 ? 0 : 1;
    switch (column) {
    case BankHigh:
    case BankLow:
        if (!IsWithin(number, kNoBank, kHighestNumber)) return Texts::BankOutOfRange;
        (column == BankHigh ? sound.bankHigh : sound.bankLow) = ToBank(number);
        sound.defined = true;
        return 0;
    case Program:
        if (!IsWithin(number, first, kHighestNumber + first))
            return first ? Texts::ProgramOutOfRangeFromOne : Texts::ProgramOutOfRangeFromZero;
        sound.program = static_cast<uint8_t>(number - first);
        return 0;
    default:
        // An empty name is written before it is refused, so the sound passed in has to be a copy.
        sound.name = text.Trimmed();
        return sound.name.IsEmpty() ? Texts::SoundNeedsName : 0;
    }
}

void SoundsListControl::CellEdited(const String& text, int row, int column, intptr_t) {
    const auto place = static_cast<size_t>(row);
    MIDINamedPatch& sound = *set_.EditPatches()[place];
    if (column == Group) {
        // The cell gives a name, not an index: the first group of that name is taken, and a text
        // that matches none is passed on as kNoGroup.
        const auto group = std::ranges::find(set_.GetGroups(), text, &PatchGroup::name);
        const bool isKnown = group != set_.GetGroups().end();
        MoveToGroup(set_, sound,
                    isKnown ? static_cast<int>(group - set_.GetGroups().begin()) : kNoGroup);
        return;
    }
    MIDINamedPatch changed = sound;
    int message = ChangeSound(changed, column, text);
    // A new name leaves bank and program as they were, so only the number columns are checked for
    // a clash.
    if (!message && column != Name && HasCollision(set_, changed, place))
        message = Texts::BankAndProgramTaken;
    if (message)
        GetDialog()->ShowMessage(ResId(message));
    else
        sound = changed;
    wasRefused_ |= message != 0;
    // Needed after a refusal too, to put the stored value back in place of the typed text.
    ShowSound(row);
}

void SoundsListControl::CheckToggled(int row, int column) {
    // The cell serves as a button, so it must not stay checked.
    SetCellChecked(false, row, column);
    const std::vector<int> rows = GetSelectedRows();
    // ChooseChannels works on the selected rows, so the clicked one has to be among them. A click
    // inside a larger selection leaves it whole.
    if (std::ranges::find(rows, row) == rows.end()) SelectCell(row, column);
    column == Channels ? ChooseChannels(row) : ChooseNotes(row);
}

// For all selected sounds.
void SoundsListControl::ChooseChannels(int row) {
    MIDIDeviceType::Patches& sounds = set_.EditPatches();
    // The dialog starts with the mask of the clicked row, but its result replaces the masks of all
    // selected rows.
    ChannelAssignmentDialog dialog(GetDialog(), sounds[static_cast<size_t>(row)]->channelMask);
    if (!dialog.DoModal()) return;
    for (const int selected : GetSelectedRows()) {
        sounds[static_cast<size_t>(selected)]->channelMask = dialog.GetMask();
        ShowSound(selected);
    }
}

// Unlike the channels, the notes are changed for the clicked sound only, and not before the dialog
// is confirmed.
void SoundsListControl::ChooseNotes(int row) {
    MIDINamedPatch& sound = *set_.EditPatches()[static_cast<size_t>(row)];
    NoteNamesDialog dialog(GetDialog(), sound);
    if (dialog.DoModal()) sound = dialog.GetSound();
}
