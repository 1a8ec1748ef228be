/*
 * Lists the noteheads of a score and makes, changes or deletes them. New and changed styles are
 * first edited as a copy in NoteStyleDialog, and the music is touched only once that dialog is
 * accepted. Each change runs inside its own ScopedEdit, after which Refill rebuilds the rows and
 * the buttons. The row is the number of the style throughout, and on Accept it becomes the chosen
 * index.
 */
#include "dialogs/styles/note_styles_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/styles/note_style_dialog.h"
#include "dialogs/styles/note_style_list_control.h"
#include "platform/dialogs.h"
#include "score/edits/numbered_style_deletion.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/numbered_style_edits.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "texts/signs.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>

namespace {

enum Control { kList = 100, kNew, kEdit, kDelete };

constexpr int kRowHeight = 30; // pixels

// "Cross" gives "Cross (2)", or the next number that is free.
String FreeName(const HouseStyle& house, const String& name) {
    // The suffix goes after the whole name, so a copy of "Cross (2)" starts with "Cross (2) (2)".
    // The search ends because the list of names is finite.
    for (int number = 2;; ++number) {
        const String candidate = name + u" (" + String(number) + u")";
        if (std::ranges::none_of(house.NoteStyles(),
                                 [&](const auto& style) { return style->GetName() == candidate; }))
            return candidate;
    }
}

} // namespace

NoteStylesDialog::NoteStylesDialog(ScoreView& view)
    : StylesDialog(ResId(840_dialog), &view, {kNew, kEdit, kDelete}), view_(view),
      music_(view.GetMusic()) {}

NoteStylesDialog::~NoteStylesDialog() = default;

void NoteStylesDialog::OnMeasureItem(int, int&, int& height) {
    height = kRowHeight;
}

void NoteStylesDialog::BuildControls() {
    list_ = std::make_unique<NoteStyleListControl>(this, this, kList, music_);
    UpdateButtons();
}

void NoteStylesDialog::OnListViewSelectionChanged(ListViewControl*) {
    // list_ is still null while the control is being constructed and filled, and a notice from
    // that time must be passed over.
    if (list_) UpdateButtons();
}

void NoteStylesDialog::UpdateButtons() {
    const int selected = list_->GetSelectedIndex();
    EnableControl(kNew, selected >= 0);
    EnableControl(kEdit, selected >= 0);
    // Number 0 can be edited and copied but not deleted, which DeleteSelected checks again.
    EnableControl(kDelete, selected > 0);
}

void NoteStylesDialog::Refill(int selected) {
    list_->Fill();
    // After the last row is deleted, the one before it is taken: with five styles, deleting row 4
    // leaves four, and min(4, 3) selects row 3.
    list_->SelectItem(std::min(selected, list_->GetItemCount() - 1));
    UpdateButtons();
}

void NoteStylesDialog::Accept() {
    chosen_ = list_->GetSelectedIndex();
    EndModal(true);
}

void NoteStylesDialog::MakeNew() {
    const int model = list_->GetSelectedIndex();
    if (model < 0) return;
    HouseStyle& house = music_.GetHouseStyle();
    // Numbers start at 0, so with 64 styles the highest is 63 and no further one is allowed.
    if (house.NoteStyles().size() >= kMostStyles)
        return ShowMessage(ResId(Texts::TooManyNoteheads).GetString());
    NoteStyle copy(house.GetNoteStyle(model));
    copy.SetName(FreeName(house, copy.GetName()));
    NoteStyleDialog dialog(this, music_, copy, view_.GetOwner().GetCommandSet());
    if (!dialog.DoModal()) return;
    {
        // The block ends the edit before the list is filled again. It opens only after the dialog
        // was accepted, so that cancelling leaves no step to undo.
        const ScopedEdit edit(music_, ResId(Texts::NewNotehead).GetString());
        AddNumberedStyle(house, std::make_unique<NoteStyle>(dialog.GetStyle()), edit);
    }
    // The new style is selected as the last of the list.
    Refill(static_cast<int>(house.NoteStyles().size()) - 1);
}

void NoteStylesDialog::EditSelected() {
    const int selected = list_->GetSelectedIndex();
    if (selected < 0) return;
    HouseStyle& house = music_.GetHouseStyle();
    // The dialog copies the style, so the one in the house style stays as it is until
    // ChangeNumberedStyle.
    NoteStyleDialog dialog(this, music_, house.GetNoteStyle(selected),
                           view_.GetOwner().GetCommandSet());
    if (!dialog.DoModal()) return;
    {
        const ScopedEdit edit(music_, ResId(Texts::EditNotehead).GetString());
        ChangeNumberedStyle(house, selected, dialog.GetStyle(), edit);
    }
    Refill(selected);
}

void NoteStylesDialog::DeleteSelected() {
    const int selected = list_->GetSelectedIndex();
    if (selected <= 0) return;
    // A notehead that the music still uses is kept, and the user is told why.
    if (IsNoteStyleUsed(music_, selected))
        return view_.GetOwner().ShowToolMessage(ResId(Texts::NoteheadIsInUse).GetString());
    {
        const ScopedEdit edit(music_, ResId(Texts::DeleteNotehead).GetString());
        DeleteNoteStyle(music_, selected, edit);
    }
    Refill(selected);
}

void NoteStylesDialog::OnListViewDoubleClicked(ListViewControl*) {
    EditSelected();
}
