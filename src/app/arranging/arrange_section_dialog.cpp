/*
 * Edits a section's instruments as flat rows, in which each doubling follows the instrument it
 * doubles. The constructor spreads the section's nested lists into rows_, the buttons change rows_
 * and the list box together, and Store nests them again on OK, so cancelling leaves the section as
 * it was. Row numbers are the same in rows_ and in the list box. Row 0 is no doubling, and Store
 * relies on that.
 */
#include "app/arranging/arrange_section_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/instruments/default_instrument.h"
#include "score/notes/note.h"

#include <cstdlib>

namespace {

enum Control { kDoubles = 1001, kUp, kDown, kQuality, kInterval, kTransposition };

constexpr InstrumentDialog::Controls kLists{.ensembles = 114,
                                            .families = 101,
                                            .instruments = 102,
                                            .chosen = 103,
                                            .add = 104,
                                            .remove = 105};

// The text numbers run on without gaps in the order of the combo box rows, so a selection index is
// the interval in steps, or the quality.
constexpr int kFirstIntervalText = 1450_text; // from the unison to two octaves
constexpr int kFirstQualityText = 1465_text;  // augmented, major or perfect, minor or diminished
constexpr int kIntervals = 15;
constexpr int kQualities = 3;
constexpr int kMajor = 1;
constexpr int kSemitone = 2; // in quarter tones

// Of the major scale.
int QuarterTonesOf(int interval) {
    // The result is in quarter tones: a third, interval 2, gives 8, and a fifth, interval 4, gives
    // 14.
    constexpr int tonic = 35;
    return NaturalPitch(tonic + interval) - NaturalPitch(tonic);
}

} // namespace

ArrangeSectionDialog::ArrangeSectionDialog(GuiWindow* parent, ArrangeSection& section)
    : InstrumentDialog(ResId(6006_dialog), parent, kLists), section_(section) {
    for (const ArrangeInstrument& entry : section.instruments) {
        rows_.push_back({entry, false});
        // The children become rows of their own; if they stayed here as well, Store would write
        // them twice.
        rows_.back().entry.children.clear();
        for (const ArrangeInstrument& child : entry.children)
            if (child.instrument) rows_.push_back({child, true});
    }
}

ArrangeSectionDialog::~ArrangeSectionDialog() = default;

void ArrangeSectionDialog::BuildControls() {
    // ShowTransposition uses both boxes, so they are there before the base class builds its
    // controls and a selection can change.
    intervals_ = std::make_unique<GuiComboBox>(this, this, kInterval);
    for (int i = 0; i < kIntervals; ++i)
        intervals_->AddString(ResId(kFirstIntervalText + i).GetString());
    qualities_ = std::make_unique<GuiComboBox>(this, this, kQuality);
    for (int i = 0; i < kQualities; ++i)
        qualities_->AddString(ResId(kFirstQualityText + i).GetString());
    InstrumentDialog::BuildControls();
    for (int row = 0; row < static_cast<int>(rows_.size()); ++row)
        ShowRow(row);
    ShowTransposition();
    CentreOnParent();
}

// Inserts without replacing: whoever shows a changed row again deletes its old line first.
void ArrangeSectionDialog::ShowRow(int row) {
    const Row& shown = rows_[static_cast<size_t>(row)];
    const String indent = shown.isDoubling ? u"    "_s : u""_s;
    GetChosenList().InsertString(
        indent + CleanInstrumentName(shown.entry.instrument->GetDialogName()), row);
}

int ArrangeSectionDialog::GetSelectedRow() const {
    const TVArray<int> rows = GetChosenList().GetSelectedItems();
    return rows.Count() == 1 ? rows[0] : -1;
}

void ArrangeSectionDialog::AddSelected() {
    const TVArray<int> rows = GetInstrumentList().GetSelectedItems();
    for (int i = 0; i < rows.Count(); ++i) {
        const DefaultInstrument* const instrument = GetInstrumentAt(rows[i]);
        if (!instrument) continue;
        rows_.push_back({ArrangeInstrument(*instrument), false});
        ShowRow(static_cast<int>(rows_.size()) - 1);
    }
    UpdateAddRemoveButtons();
}

// What doubled a removed instrument plays for itself.
void ArrangeSectionDialog::RemoveSelected() {
    const TVArray<int> selected = GetChosenList().GetSelectedItems();
    // From the last row to the first, so that an erased row does not shift those still to be
    // removed.
    for (int i = selected.Count(); i-- > 0;) {
        const size_t row = static_cast<size_t>(selected[i]);
        if (!rows_[row].isDoubling) {
            for (size_t child = row + 1; child < rows_.size() && rows_[child].isDoubling; ++child) {
                rows_[child].isDoubling = false;
                ArrangeInstrument& entry = rows_[child].entry;
                // A doubling's interval counts from the instrument above it, and that one goes.
                entry.diatTransposition = entry.chromTransposition = 0;
                GetChosenList().DeleteString(static_cast<int>(child));
                ShowRow(static_cast<int>(child));
            }
        }
        rows_.erase(rows_.begin() + selected[i]);
        GetChosenList().DeleteString(selected[i]);
    }
    UpdateAddRemoveButtons();
    ShowTransposition();
}

void ArrangeSectionDialog::OnListSelectionChanged(GuiListBox* list) {
    InstrumentDialog::OnListSelectionChanged(list);
    if (list == &GetChosenList()) ShowTransposition();
}

void ArrangeSectionDialog::ShowTransposition() {
    const int row = GetSelectedRow();
    const bool isDoubling = row >= 0 && rows_[static_cast<size_t>(row)].isDoubling;
    // The first row has nothing above it to double.
    EnableControl(kDoubles, row > 0);
    CheckButton(kDoubles, isDoubling);
    for (const int id : {kUp, kDown, kQuality, kInterval, kTransposition})
        EnableControl(id, isDoubling);
    if (!isDoubling) {
        CheckButton(kUp, false);
        CheckButton(kDown, false);
        return;
    }
    const ArrangeInstrument& entry = rows_[static_cast<size_t>(row)].entry;
    const int interval = std::abs(entry.diatTransposition);
    // A unison has no sign and so shows as upwards.
    const int direction = entry.diatTransposition < 0 ? -1 : 1;
    CheckButton(kUp, direction > 0);
    CheckButton(kDown, direction < 0);
    intervals_->SetSelection(interval < kIntervals ? interval : -1);
    // Each semitone narrower than the major or perfect interval adds one. A minor third down is
    // stored as -2 steps and -6 quarter tones: (8 - 6) / 2 + 1 = 2, minor. An augmented fourth up,
    // 3 and 12, gives (10 - 12) / 2 + 1 = 0.
    const int quality =
        (QuarterTonesOf(interval) - direction * entry.chromTransposition) / kSemitone + kMajor;
    qualities_->SetSelection(quality >= 0 && quality < kQualities ? quality : -1);
}

// Turns the buttons and boxes back into signed steps and quarter tones, once both boxes have a
// selection. A minor third down gives -1 * (8 + (1 - 2) * 2) = -6.
void ArrangeSectionDialog::StoreTransposition() {
    const int row = GetSelectedRow();
    const int interval = intervals_->GetSelection();
    const int quality = qualities_->GetSelection();
    if (row < 0 || !rows_[static_cast<size_t>(row)].isDoubling || interval < 0 || quality < 0)
        return;
    const int direction = IsButtonChecked(kDown) ? -1 : 1;
    ArrangeInstrument& entry = rows_[static_cast<size_t>(row)].entry;
    entry.diatTransposition = static_cast<int16_t>(direction * interval);
    entry.chromTransposition = static_cast<int16_t>(
        direction * (QuarterTonesOf(interval) + (kMajor - quality) * kSemitone));
}

void ArrangeSectionDialog::OnComboSelectionChanged(GuiComboBox*) {
    StoreTransposition();
}

void ArrangeSectionDialog::SetDoubling(bool isDoubling) {
    const int row = GetSelectedRow();
    if (row <= 0) return;
    Row& changed = rows_[static_cast<size_t>(row)];
    changed.isDoubling = isDoubling;
    // Either way the transposition starts again at a perfect unison.
    changed.entry.diatTransposition = changed.entry.chromTransposition = 0;
    GetChosenList().DeleteString(row);
    ShowRow(row);
    // The new line is not selected by itself, and ShowTransposition goes by the selection.
    GetChosenList().SetItemSelected(row, true);
    ShowTransposition();
}

void ArrangeSectionDialog::Store() {
    section_.instruments.clear();
    for (const Row& row : rows_) {
        // A doubling joins the last instrument stored. If the first of two doublings is made an
        // instrument of its own, the second one doubles that from then on.
        std::vector<ArrangeInstrument>& list =
            row.isDoubling ? section_.instruments.back().children : section_.instruments;
        list.push_back(row.entry);
    }
}

bool ArrangeSectionDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kDoubles:
        SetDoubling(IsButtonChecked(kDoubles));
        break;
    case kUp:
    case kDown:
        StoreTransposition();
        break;
    case IDOK:
        Store();
        EndModal(true);
        return false;
    case IDCANCEL:
        EndModal(false);
        return false;
    }
    return InstrumentDialog::OnCommand(id, code, control);
}
