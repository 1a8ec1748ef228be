/*
 * Fills a list with a row for each stave of the part and a last row for the place below them, and
 * stores which rows are selected when the dialog is accepted. Rows and staves_ share their
 * indexes, so GetRowBelow() is both the number of staves and the last row. BuildControls and each
 * change of the selection end in LimitSelection. The score stays as it is until Store writes the
 * choice in a single edit.
 */
#include "dialogs/layout/format_sections_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/transpositions.h"

#include <algorithm>

namespace {

constexpr int kPlaces = 101;
// Counts the top stave too, so LimitSelection leaves at most three others.
constexpr int kMostStaves = 4;

} // namespace

FormatSectionsDialog::FormatSectionsDialog(GuiWindow* parent, Music& music,
                                           const PartSelection& part)
    : GuiDialog(ResId(330_dialog), parent), music_(music), part_(part),
      staves_(music.GetParts().GetPartStaves(part.part)) {}

FormatSectionsDialog::~FormatSectionsDialog() = default;

void FormatSectionsDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kPlaces);
    for (Stave* const stave : staves_) {
        const int row = list_->AddString(
            StaveDisplayName(music_, music_.GetStaveNumber(*stave), part_, false).Trimmed());
        list_->SetItemSelected(row, row == 0 || stave->TopOfSection().Get(part_.part));
    }
    list_->AddString(ResId(Texts::SpaceBelowLastStave).GetString());
    list_->SetItemSelected(GetRowBelow(), music_.GetEngravingRules().GetBottomSection(part_));
    LimitSelection();
    CentreOnParent();
}

void FormatSectionsDialog::OnListSelectionChanged(GuiListBox*) {
    const TVArray<int> rows = list_->GetSelectedItems();
    // Row 0 cannot be given up: when it is missing from the selection, it is selected again.
    if (rows.Count() == 0 || rows[0] != 0) list_->SetItemSelected(0, true);
    LimitSelection();
}

// Of too many staves one goes, but not the one that was chosen last.
void FormatSectionsDialog::LimitSelection() {
    std::vector<int> chosen; // without the top stave
    for (const int row : list_->GetSelectedItems())
        if (row > 0 && row < GetRowBelow()) chosen.push_back(row);
    const int lowest = chosen.empty() ? 0 : chosen.back();
    while (static_cast<int>(chosen.size()) >= kMostStaves) {
        // A new lowest row means that it was chosen last, so the highest on the page goes. With 2,
        // 5 and 6 chosen, adding 8 drops 2, but adding 3 drops 6.
        const auto removed = lowest == lowestChosen_ ? chosen.end() - 1 : chosen.begin();
        list_->SetItemSelected(*removed, false);
        chosen.erase(removed);
    }
    lowestChosen_ = chosen.empty() ? 0 : chosen.back();
}

// Places that were looked at and left as they are count as chosen, too.
void FormatSectionsDialog::Store() {
    const TVArray<int> rows = list_->GetSelectedItems();
    const auto isChosen = [&](int row) { return std::ranges::find(rows, row) != rows.end(); };
    const ScopedEdit edit(music_, ResId(Texts::MoveSystemObjects).GetString(), part_.part);
    MusicOptions& rules = music_.GetEngravingRules();
    rules.SetDefaultSections(false, edit);
    rules.SetBottomSection(isChosen(GetRowBelow()), edit);
    // The top stave is stored as false although its row is selected: BuildControls selects row 0
    // without asking the stave.
    for (int row = 0; row < GetRowBelow(); ++row)
        staves_[static_cast<size_t>(row)]->SetTopOfSection(row > 0 && isChosen(row), edit);
}

void FormatSectionsDialog::Accept() {
    Store();
    EndModal(true);
}
