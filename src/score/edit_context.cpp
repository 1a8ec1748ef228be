/*
 * Sets up what edits share. A context made from a transaction begins a new record of changes,
 * while one made from another context goes on with that one's record and transaction, so edits for
 * several parts end up together.
 */
#include "score/edit_context.h"

#include "core/text/text.h"
#include "score/bars/changed_bars.h"
#include "score/undo/action.h"
#include "score/undo/transaction.h"

EditContext::EditContext(int32_t part, Transaction* transaction)
    : EditContext(PartSelection(part), transaction) {}

EditContext::EditContext(const PartSelection& selection, Transaction* transaction)
    : PartSelection(selection), transaction_(transaction),
      changes_(std::make_shared<ChangedBars>()) {}

EditContext::EditContext(const PartSelection& selection, const EditContext& edit)
    : PartSelection(selection), transaction_(edit.transaction_), changes_(edit.changes_) {}

void EditContext::AddAction(std::unique_ptr<Action> action) const {
    if (transaction_) transaction_->AddAction(std::move(action));
}

// 0 can also mean that nothing is being recorded; IsRecording tells the two apart.
int32_t EditContext::GetActionCount() const {
    return transaction_ ? transaction_->GetCount() : 0;
}
