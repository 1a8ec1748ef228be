/*
 * Edits a style's descriptions, its order and the grid of its sections. Grid edits, moves and
 * deletions go straight into style_, and Accept adds the descriptions and the order, so the caller
 * hands in a copy it can drop on cancel. When sections are added, moved or deleted, ShowSections
 * fills the grid anew; a single edited cell needs ShowRow alone. Grid rows and sections share one
 * index.
 */
#include "app/arranging/arrange_style_dialog.h"

#include "app/arranging/arrange_section_dialog.h"
#include "arranging/arrange_style.h"
#include "core/files/disk_file.h"
#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/vellomar_list_view_control.h"
#include "platform/dialogs.h"
#include "score/notes/note.h"
#include "texts/arranging.h"
#include "texts/sounds.h"

#include <algorithm>

namespace {

// OnCommand tests for the range from kUp to kEdit, so a new button belongs between them.
enum Control {
    kUp = 1000,
    kDown,
    kDelete,
    kSections,
    kOrder,
    kNew,
    kShortDescription,
    kLongDescription,
    kEdit,
};

// The order is that of kColumns and of the texts in ShowRow; all three change together.
enum Column { Name, Range, Lowest, Highest, Fewest, Most, PerInstrument, Voices };
const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::SectionColumn, 110, ListCellKind::Text},
    {Texts::HasRangeColumn, 50, ListCellKind::YesNo},
    {Texts::LowestColumn, 55, ListCellKind::Choice},
    {Texts::HighestColumn, 55, ListCellKind::Choice},
    {Texts::FewestLinesColumn, 75, ListCellKind::Number},
    {Texts::MostLinesColumn, 75, ListCellKind::Number},
    {Texts::LinesPerInstrumentColumn, 115, ListCellKind::Number},
    {Texts::VoicesColumn, 50, ListCellKind::Number},
};

// The texts follow the values of ArrangeStyle::Order, since the selection index is cast to it.
constexpr int kFirstOrderText = 9525_text;
constexpr int kOrders = 4;
constexpr int kHighestPitch = 126; // MIDI pitches; notes count quarter tones
constexpr int kMostStreams = 255;

String NameOfPitch(int quarterTones) {
    return Note::FromPitch(quarterTones).PitchText(true);
}

// In the columns that use it, an empty cell stands for 0.
String NumberOrNothing(int number) {
    return number ? String(number) : String();
}

// Keeps 0 free, which ListCellEdited writes to both limits of a section without a range. The
// highest pitch offered, 126, is 252 in quarter tones and fits.
uint8_t ToByte(int pitch) {
    return static_cast<uint8_t>(std::clamp(pitch, 1, 255));
}

} // namespace

ArrangeStyleDialog::ArrangeStyleDialog(GuiWindow* parent, ArrangeStyle& style)
    : GuiDialog(ResId(6005_dialog), parent), style_(style) {}

ArrangeStyleDialog::~ArrangeStyleDialog() = default;

void ArrangeStyleDialog::BuildControls() {
    list_ = std::make_unique<VellomarListViewControl>(this, kSections, this, kColumns, false);
    list_->SetCallback(this);
    order_ = std::make_unique<GuiComboBox>(this, this, kOrder);
    for (int i = 0; i < kOrders; ++i)
        order_->AddString(ResId(kFirstOrderText + i).GetString());
    order_->SetSelection(static_cast<int>(style_.sectionize));
    ShowSections(-1);
    SetControlText(kShortDescription, style_.shortDescription);
    SetControlText(kLongDescription, style_.longDescription);
    CentreOnParent();
}

int ArrangeStyleDialog::GetSelectedRow() const {
    const std::vector<ListViewSelection>& cells = list_->GetSelection();
    return cells.empty() ? -1 : cells.front().row;
}

// Points into the vector of sections: adding, erasing or moving one makes it stale.
ArrangeSection* ArrangeStyleDialog::GetSelectedSection() const {
    const int row = GetSelectedRow();
    return row < 0 ? nullptr : &style_.sections[static_cast<size_t>(row)];
}

void ArrangeStyleDialog::ShowSections(int selected) {
    const int count = static_cast<int>(style_.sections.size());
    list_->ClearItems();
    for (int row = 0; row < count; ++row) {
        list_->InsertItem(row, row);
        ShowRow(row);
    }
    // After the last of three sections, row 2, is deleted, count - 1 makes the selection row 1.
    // With no sections it is -1.
    list_->SelectCell(std::min(selected, count - 1), Name);
    // The buttons depend on the number of rows too, so they are set even if the selected row is
    // the same.
    OnListViewSelectionChanged(list_.get());
}

void ArrangeStyleDialog::ShowRow(int row) {
    const ArrangeSection& section = style_.sections[static_cast<size_t>(row)];
    const bool hasRange = section.HasRange();
    const String texts[] = {section.name,
                            ResId(hasRange ? Texts::Yes : Texts::No).GetString(),
                            hasRange ? NameOfPitch(section.minChrom2) : String(),
                            hasRange ? NameOfPitch(section.maxChrom2) : String(),
                            String(section.minStreams),
                            NumberOrNothing(section.maxStreams),
                            NumberOrNothing(section.maxStreamsPerInst),
                            String(section.maxVoices)};
    for (int column = Name; column <= Voices; ++column)
        list_->SetItemText(row, column, texts[column]);
}

void ArrangeStyleDialog::OnListViewSelectionChanged(ListViewControl*) {
    const int row = GetSelectedRow();
    EnableControl(kUp, row > 0);
    EnableControl(kDown, row >= 0 && row + 1 < static_cast<int>(style_.sections.size()));
    EnableControl(kDelete, row >= 0);
    EnableControl(kEdit, row >= 0);
}

// A section without limits of its own has no pitches to choose.
void ArrangeStyleDialog::ListCellFillCombo(VellomarListViewControl*, GuiComboBox* combo, int row,
                                           int) {
    const bool hasRange = style_.sections[static_cast<size_t>(row)].HasRange();
    combo->Enable(hasRange);
    // From high to low, with the quarter tones as item data: MIDI pitch 60 carries 120. Pitch 0 is
    // left out, as 0 means no limit.
    for (int pitch = kHighestPitch; hasRange && pitch > 0; --pitch)
        combo->SetItemData(combo->AddString(NameOfPitch(pitch * 2)), pitch * 2);
}

void ArrangeStyleDialog::ListCellSpinRange(VellomarListViewControl*, int column, int, int& minimum,
                                           int& maximum, int& step) {
    minimum = column == Voices ? 1 : 0;
    maximum = column == Voices ? ArrangeSection::kMostVoices : kMostStreams;
    step = 1;
}

// Writes the edited cell into the section and shows the row again, so the cell shows what was
// really stored: 300 typed as most lines becomes 255, and a voice count out of range gives way to
// the old one.
void ArrangeStyleDialog::ListCellEdited(const String& text, int row, int column, intptr_t value) {
    ArrangeSection& section = style_.sections[static_cast<size_t>(row)];
    const int number = std::clamp(text.ToInt(), 0, kMostStreams);
    if (column == Name) section.name = text;
    if (column == Range) {
        const bool hasRange = text == ResId(Texts::Yes).GetString();
        // Yes starts from the range of the section's instruments, whatever the limits were before.
        const ArrangeInstrument::Range range = section.GetInstrumentRange();
        section.minChrom2 = hasRange ? ToByte(range.lowest) : 0;
        section.maxChrom2 = hasRange ? ToByte(range.highest) : 0;
    }
    // Without a chosen pitch the value is 0, and the limit stays.
    if (column == Lowest && value) section.minChrom2 = ToByte(static_cast<int>(value));
    if (column == Highest && value) section.maxChrom2 = ToByte(static_cast<int>(value));
    if (column == Fewest) section.minStreams = number;
    if (column == Most) section.maxStreams = number;
    if (column == PerInstrument) section.maxStreamsPerInst = number;
    if (column == Voices && number >= 1 && number <= ArrangeSection::kMostVoices)
        section.maxVoices = number;
    ShowRow(row);
}

void ArrangeStyleDialog::MoveSection(bool towardsEnd) {
    ShowSections(style_.MoveSection(GetSelectedRow(), towardsEnd));
}

void ArrangeStyleDialog::AddSection() {
    ArrangeSection section;
    if (!ArrangeSectionDialog(this, section).DoModal()) return;
    style_.sections.push_back(section);
    const int row = static_cast<int>(style_.sections.size()) - 1;
    ShowSections(row);
    // The section dialog chooses instruments alone, so the name is typed next.
    list_->BeginCellEdit(row, Name);
}

void ArrangeStyleDialog::EditSection() {
    ArrangeSection* const section = GetSelectedSection();
    if (!section) return;
    const int row = GetSelectedRow();
    ArrangeSection changed = *section;
    if (ArrangeSectionDialog(this, changed).DoModal()) *section = changed;
    ShowSections(row);
}

void ArrangeStyleDialog::Accept() {
    style_.shortDescription = GetControlText(kShortDescription);
    style_.longDescription = GetControlText(kLongDescription);
    // No selection, -1, counts as the first order.
    style_.sectionize = static_cast<ArrangeStyle::Order>(std::max(order_->GetSelection(), 0));
    // A style that has a name keeps it, even when its short description changes, as it is stored
    // under that name. If nothing is left of the description, as when it is all blanks, the dialog
    // stays open.
    if (style_.name.IsEmpty()) {
        String name = style_.shortDescription;
        MakeLegalFileName(name);
        style_.name = name.Trimmed();
        if (style_.name.IsEmpty())
            return ShowMessage(ResId(Texts::ArrangeStyleNeedsName).GetString());
    }
    EndModal(true);
}

bool ArrangeStyleDialog::OnCommand(int id, int code, HWND control) {
    // Return and Escape end the typing in a cell first.
    if (list_->IsEditing() && (id == IDOK || id == IDCANCEL)) {
        if (id == IDOK)
            list_->CommitEdit();
        else
            list_->CancelEdit();
        return false;
    }
    // A button may act on the typed text or fill the grid anew, so the edit is committed first.
    // The grid's own commands are left out.
    if (list_->IsEditing() && id >= kUp && id <= kEdit && id != kSections) list_->CommitEdit();
    switch (id) {
    case kUp:
    case kDown:
        MoveSection(id == kDown);
        break;
    case kDelete:
        if (GetSelectedSection()) {
            const int row = GetSelectedRow();
            // The section after it moves up into the same row, which is then selected.
            style_.sections.erase(style_.sections.begin() + row);
            ShowSections(row);
        }
        break;
    case kNew:
        AddSection();
        break;
    case kEdit:
        EditSection();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}
