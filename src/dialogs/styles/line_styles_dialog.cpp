/*
 * Shows the line styles of a score in two lists, staves and system, and serves two purposes by
 * form_: managing the styles, or choosing one for a new line. The selection is kept to one row
 * over both lists: selecting in one clears the other, with isSelecting_ holding off the handler
 * meanwhile. Making, editing and deleting a style each write to the score inside a ScopedEdit and
 * then call Refill, because the lists do not follow the style table by themselves.
 */
#include "dialogs/styles/line_styles_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/styles/dialog_buttons.h"
#include "dialogs/styles/line_style_dialog.h"
#include "dialogs/styles/line_style_list_control.h"
#include "platform/dialogs.h"
#include "score/edits/unmoved_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_edits.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "texts/signs.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <utility>

namespace {

enum Control { kNew = 101, kEdit, kDelete, kSystemLines = 111, kStaveLines = 113 };

constexpr int kRowHeight = 33; // pixels

// For the next time, for each form.
struct Remembered {
    bool isStaveLine = true;
    int row = 0;
} remembered[2];

} // namespace

LineStylesDialog::LineStylesDialog(ScoreView& view, Form form)
    : StylesDialog(ResId(720_dialog), &view, {kNew, kEdit, kDelete}), view_(view),
      music_(view.GetMusic()), form_(form) {}

LineStylesDialog::~LineStylesDialog() = default;

void LineStylesDialog::OnMeasureItem(int, int&, int& height) {
    height = kRowHeight;
}

void LineStylesDialog::BuildControls() {
    using Shown = LineStyleListControl::Shown;
    const Shown shown = form_ == Form::HouseStyle ? Shown::All : Shown::Creatable;
    const VellomarCommandSet* const commands = view_.GetOwner().GetCommandSet();
    staveLines_ = std::make_unique<LineStyleListControl>(this, this, kStaveLines, music_, true,
                                                         shown, commands);
    systemLines_ = std::make_unique<LineStyleListControl>(this, this, kSystemLines, music_, false,
                                                          shown, commands);
    const Remembered& last = remembered[static_cast<int>(form_)];
    LineStyleListControl& list = last.isStaveLine ? *staveLines_ : *systemLines_;
    // The lists may have become shorter since, so a row past the end is dropped. A remembered -1
    // passes the test and selects nothing.
    if (last.row < list.GetItemCount()) list.SelectItem(last.row);
    list.SetFocus();
    if (form_ == Form::HouseStyle) {
        SetText(ResId(Texts::EditLines).GetString());
        LeaveOnlyClose(*this);
    } else {
        for (const int id : {kNew, kEdit, kDelete})
            ShowControl(id, false);
    }
    isSelecting_ = false;
    UpdateButtons();
}

// --- What is selected: a line in one of the lists ---

LineStyle* LineStylesDialog::GetSelectedStyle() const {
    // Only one list has a selection at a time, so the order of asking does not matter.
    LineStyle* const style = staveLines_->GetSelectedStyle();
    return style ? style : systemLines_->GetSelectedStyle();
}

void LineStylesDialog::OnListViewSelectionChanged(ListViewControl* list) {
    // Taking a selection away is a change too.
    if (isSelecting_ || list->GetSelectedIndex() < 0) return;
    // Clearing the other list can call this handler again; the flag makes that call return at
    // once.
    isSelecting_ = true;
    (list == staveLines_.get() ? *systemLines_ : *staveLines_).SelectItem(-1);
    isSelecting_ = false;
    UpdateButtons();
}

void LineStylesDialog::UpdateButtons() {
    const LineStyle* const style = GetSelectedStyle();
    EnableControl(kNew, style);
    EnableControl(kEdit, style);
    EnableControl(kDelete, style && !style->IsCompulsory());
    if (form_ == Form::Create) EnableControl(IDOK, style);
}

void LineStylesDialog::RememberSelection() {
    const int row = staveLines_->GetSelectedIndex();
    // With no selection at all this stores false and -1.
    remembered[static_cast<int>(form_)] = {row >= 0,
                                           row >= 0 ? row : systemLines_->GetSelectedIndex()};
}

// With the style selected; when there is none, the row that was.
void LineStylesDialog::Refill(const StyleId& selected) {
    isSelecting_ = true;
    for (LineStyleListControl* const list : {staveLines_.get(), systemLines_.get()}) {
        // Read before Fill, which empties the list.
        const int row = list->GetSelectedIndex();
        list->Fill();
        // After the last of 12 rows is deleted, row 11 becomes min(11, 10) = 10; an emptied list
        // gets -1.
        if (!selected.IsSet() && row >= 0)
            list->SelectItem(std::min(row, list->GetItemCount() - 1));
    }
    if (const LineStyle* const style = music_.GetHouseStyle().LineStyles().Find(selected))
        (style->IsStaffLine() ? *staveLines_ : *systemLines_).SelectStyleId(selected);
    isSelecting_ = false;
    UpdateButtons();
}

// --- The buttons ---

void LineStylesDialog::ChooseSelected() {
    const LineStyle* const style = GetSelectedStyle();
    if (!style) return;
    chosen_ = style->GetId();
    EndModal(true);
}

void LineStylesDialog::Accept() {
    RememberSelection();
    // The changes of this form are already in the score, so there is no choice to hand back.
    if (form_ == Form::HouseStyle)
        EndModal(false);
    else
        ChooseSelected();
}

void LineStylesDialog::MakeNew() {
    const LineStyle* const model = GetSelectedStyle();
    if (!model || !AskYesNo(String(ResId(Texts::NewLineLike), model->GetName()))) return;
    StyleTable<LineStyle>& styles = music_.GetHouseStyle().LineStyles();
    // The copy stays out of the table until the dialog is accepted, so cancelling leaves the score
    // without a new style.
    auto copy = std::make_unique<LineStyle>(*model);
    styles.MakeNameUnique(*copy);
    if (!LineStyleDialog(this, music_, *copy, view_.GetOwner().GetCommandSet()).DoModal()) return;
    StyleId id;
    {
        const ScopedEdit edit(music_, ResId(Texts::NewLine).GetString());
        const LineStyle* const added = AddStyle(styles, std::move(copy), NewStyleId::Derive, edit);
        // Without a new style the id stays unset, and Refill then keeps the row that was selected.
        if (added) id = added->GetId();
    }
    Refill(id);
}

void LineStylesDialog::EditSelected() {
    LineStyle* const style = GetSelectedStyle();
    if (!style) return;
    LineStyle copy(*style);
    if (!LineStyleDialog(this, music_, copy, view_.GetOwner().GetCommandSet()).DoModal()) return;
    {
        const ScopedEdit edit(music_, ResId(Texts::EditLine).GetString());
        // Made before the change and followed up after it, both inside the same edit: the order
        // must stay.
        const UnmovedSigns signs(music_);
        ChangeStyle(music_.GetHouseStyle().LineStyles(), *style, copy, edit);
        signs.Follow(edit);
    }
    Refill(style->GetId());
}

void LineStylesDialog::DeleteSelected() {
    LineStyle* const style = GetSelectedStyle();
    if (!style || style->IsCompulsory()) return;
    // A style that is still in use is kept, and a message is shown instead.
    if (style->IsInUse())
        return view_.GetOwner().ShowToolMessage(ResId(Texts::LineIsInUse).GetString());
    {
        const ScopedEdit edit(music_, ResId(Texts::DeleteLine).GetString());
        DeleteStyle(music_.GetHouseStyle().LineStyles(), *style, edit);
    }
    // The style is no longer in the table, so an unset id makes Refill go by the row instead.
    Refill(StyleId());
}

void LineStylesDialog::OnListViewDoubleClicked(ListViewControl*) {
    if (form_ == Form::HouseStyle)
        EditSelected();
    else
        Accept();
}
