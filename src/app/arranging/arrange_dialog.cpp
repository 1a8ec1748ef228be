/*
 * Shows the arrange styles in a list box, either to choose one or to edit, make and delete them,
 * depending on the mode. Rows follow the order of the style list, so a row number is also the
 * index of its style. Edits go to a copy and reach the style list once the style dialog has been
 * confirmed; the list box is then filled anew.
 */
#include "app/arranging/arrange_dialog.h"

#include "app/arranging/arrange_style_dialog.h"
#include "app/arranging/arrange_style_list.h"
#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "texts/arranging.h"
#include "texts/core.h"
#include "texts/gui.h"

namespace {

enum Control { kEdit = 1000, kStyles, kDescription, kNew, kDelete };

} // namespace

ArrangeDialog::ArrangeDialog(GuiWindow* parent, ArrangeStyleList& styles, Mode mode)
    : GuiDialog(ResId(6001_dialog), parent), styles_(styles), mode_(mode) {}

ArrangeDialog::~ArrangeDialog() = default;

void ArrangeDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kStyles);
    for (const int id : {kEdit, kNew, kDelete})
        ShowControl(id, mode_ == Mode::Edit);
    // Changes are saved as they are made, so in edit mode there is nothing left to cancel and OK
    // serves as Close.
    ShowControl(IDCANCEL, mode_ == Mode::Choose);
    if (mode_ == Mode::Edit) SetControlText(IDOK, ResId(Texts::Close).GetString());
    ShowStyles();
    CentreOnParent();
}

void ArrangeDialog::ShowStyles() {
    list_->Clear();
    for (const auto& style : styles_.GetAll()) {
        const String marker =
            styles_.IsOfUser(*style) ? ResId(Texts::OfUser).GetString() : String();
        const int row = list_->AddString(style->shortDescription + marker);
        if (style.get() == styles_.GetCurrent()) list_->SetSelection(row);
    }
    // Sets the description and the buttons for an empty list too, where no row was selected.
    OnListSelectionChanged(list_.get());
}

// The pointer ends with the next reload of the style list, which adding and deleting bring about.
ArrangeStyle* ArrangeDialog::GetSelected() const {
    const int row = list_->GetSelection();
    return row < 0 ? nullptr : styles_.GetAll()[static_cast<size_t>(row)].get();
}

void ArrangeDialog::OnListSelectionChanged(GuiListBox*) {
    const ArrangeStyle* const style = GetSelected();
    SetControlText(kDescription, style ? style->longDescription : String());
    EnableControl(kEdit, style);
    EnableControl(kDelete, style);
    EnableControl(IDOK, style || mode_ == Mode::Edit);
}

void ArrangeDialog::OnListDoubleClicked(GuiListBox*) {
    if (mode_ == Mode::Edit)
        Edit();
    else
        OnCommand(IDOK, 0, nullptr);
}

void ArrangeDialog::Edit() {
    ArrangeStyle* const style = GetSelected();
    if (!style || !styles_.MayChange(*style)) return;
    ArrangeStyle changed = *style;
    if (!ArrangeStyleDialog(this, changed).DoModal()) return;
    *style = changed;
    // Saving and selecting do not reload the styles, so the pointer stays good up to here.
    styles_.Save(*style);
    styles_.Select(*style);
    ShowStyles();
}

void ArrangeDialog::MakeNew() {
    ArrangeStyle style;
    style.sectionize = ArrangeStyle::Order::Busiest;
    const ArrangeStyle* const selected = GetSelected();
    if (selected && AskYesNo(ResId(Texts::StartFromSelectedStyle).GetString())) {
        style = *selected;
        // With the name empty, the style dialog makes one from the new short description.
        style.name = style.shortDescription = style.longDescription = String();
    }
    // Comes up again with what was typed until the style is added or the user cancels.
    while (ArrangeStyleDialog(this, style).DoModal()) {
        if (styles_.Add(style)) return ShowStyles();
        style.name = String(); // there is one of that name, and it stays
    }
}

void ArrangeDialog::Delete() {
    const ArrangeStyle* const style = GetSelected();
    if (style && styles_.Delete(*style)) ShowStyles();
}

bool ArrangeDialog::OnCommand(int id, int code, HWND control) {
    if (id == kEdit) Edit();
    if (id == kNew) MakeNew();
    if (id == kDelete) Delete();
    return GuiDialog::OnCommand(id, code, control);
}

void ArrangeDialog::Accept() {
    if (const ArrangeStyle* const style = GetSelected()) styles_.Select(*style);
    EndModal(true);
}
