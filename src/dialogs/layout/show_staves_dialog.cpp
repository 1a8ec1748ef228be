/*
 * Lists the staves of a part, with every row selected at first, and gives the caller the numbers
 * of those chosen. The constructor fills staves_ and BuildControls adds a row for each entry in
 * the same order, so that Accept can get from a selected row to its stave number. GetStaves()
 * stays empty until the dialog is accepted.
 */
#include "dialogs/layout/show_staves_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"

namespace {

enum Control { kStaves = 100, kAll = 110, kNone = 111 };

} // namespace

ShowStavesDialog::ShowStavesDialog(GuiWindow* parent, const Music& music, const PartSelection& part)
    : GuiDialog(ResId(1080_dialog), parent), music_(music) {
    for (const Stave* const stave : music.GetParts().GetPartStaves(part.part))
        staves_.push_back(music.GetStaveNumber(*stave));
}

ShowStavesDialog::~ShowStavesDialog() = default;

void ShowStavesDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kStaves);
    for (const int stave : staves_)
        list_->AddString(StaveDisplayName(music_, stave, PartSelection(), false));
    SelectAll(true);
    CentreOnParent();
}

void ShowStavesDialog::SelectAll(bool areSelected) {
    for (int i = 0; i < list_->GetCount(); ++i)
        list_->SetItemSelected(i, areSelected);
}

void ShowStavesDialog::Accept() {
    // With no row selected the dialog still closes with true, and the caller gets an empty list.
    for (const int row : list_->GetSelectedItems())
        chosen_.push_back(staves_[static_cast<size_t>(row)]);
    EndModal(true);
}

bool ShowStavesDialog::OnCommand(int id, int code, HWND control) {
    if (id == kAll || id == kNone) SelectAll(id == kAll);
    return GuiDialog::OnCommand(id, code, control);
}
