/*
 * Fills a list with the steps of a history and, when the user accepts, takes all of them from the
 * first row down to the selected one. The base class does the work, and the two derived classes
 * supply the stack and the direction.
 */
#include "dialogs/transaction_stack_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/undo/edit_history.h"

static constexpr int kSteps = 100;

TransactionStackDialog::TransactionStackDialog(const ResId& dialogTemplate, GuiWindow* parent,
                                               Music& music)
    : GuiDialog(dialogTemplate, parent), music_(music) {}

TransactionStackDialog::~TransactionStackDialog() = default;

void TransactionStackDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kSteps);
    const TransactionStack& steps = GetSteps();
    // Row and index of a step must agree, as Accept counts the steps by the row.
    for (int i = 0; i < steps.GetCount(); ++i)
        list_->AddString(steps.GetStep(i).GetName());
    if (steps.GetCount() > 0) list_->SetSelection(0);
    CentreOnParent();
}

void TransactionStackDialog::Accept() {
    // Read before the dialog ends. Row 2 takes three steps; with no selection the dialog closes
    // and nothing is taken.
    const int last = list_->GetSelection();
    EndModal(true);
    if (last >= 0) Take(last + 1);
}

void TransactionStackDialog::OnListDoubleClicked(GuiListBox*) {
    Accept();
}

UndoDialog::UndoDialog(GuiWindow* parent, Music& music)
    : TransactionStackDialog(ResId(1280_dialog), parent, music) {}

const TransactionStack& UndoDialog::GetSteps() const {
    return GetMusic().GetHistory().UndoSteps();
}

void UndoDialog::Take(int steps) {
    GetMusic().GetHistory().Undo(steps);
}

RedoDialog::RedoDialog(GuiWindow* parent, Music& music)
    : TransactionStackDialog(ResId(965_dialog), parent, music) {}

const TransactionStack& RedoDialog::GetSteps() const {
    return GetMusic().GetHistory().RedoSteps();
}

void RedoDialog::Take(int steps) {
    GetMusic().GetHistory().Redo(steps);
}
