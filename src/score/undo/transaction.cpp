/*
 * Gathers the records of one edit, undoes them in reverse, and keeps finished edits in a stack
 * bounded by records, not edits. The stack's total must match the sum of its steps' counts.
 */
#include "score/undo/transaction.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/undo/action.h"

Transaction::Transaction(const String& name) : name_(name) {}

// Defined here because destroying the records needs the complete Action type.
Transaction::~Transaction() = default;

void Transaction::AddAction(std::unique_ptr<Action> action) {
    if (action->ChangesDocument()) significant_ = true;
    actions_.push_back(std::move(action));
}

void Transaction::Undo(const EditContext& context) {
    for (auto action = actions_.rbegin(); action != actions_.rend(); ++action) {
        (*action)->Undo(context);
        if ((*action)->ChangesDocument()) context.Changes().SetModifiesScore(true);
    }
}

void Transaction::Forget() {
    actions_.clear();
}

void TransactionStack::Push(std::unique_ptr<Transaction> transaction, uint32_t limit) {
    total_ += transaction->GetCount();
    steps_.push_back(std::move(transaction));
    // With a limit of 10, steps of 6, 3 and a new 4 make 13, so the 6 goes.
    while (total_ > limit && GetCount() > 1) {
        total_ -= steps_.front()->GetCount();
        steps_.pop_front();
    }
}

std::unique_ptr<Transaction> TransactionStack::PopNewest() {
    // The stack must not be empty.
    std::unique_ptr<Transaction> newest = std::move(steps_.back());
    steps_.pop_back();
    total_ -= newest->GetCount();
    return newest;
}

void TransactionStack::Clear() {
    total_ = 0;
    steps_.clear();
}
