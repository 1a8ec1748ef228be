#include "score/undo/transaction.h"

#include "score/changed_bars.h"
#include "score/edit_context.h"
#include "score/undo/action.h"

Transaction::Transaction(const String& name) : name_(name) {}

Transaction::Transaction(const String& name, uint32_t maxActions, TransactionStack* stack)
    : name_(name), maxActions_(maxActions), stack_(stack) {}

Transaction::~Transaction() = default;

void Transaction::AddAction(std::unique_ptr<Action> action) {
    if (action->ChangesDocument()) significant_ = true;
    if (overflowed_) return Drop(std::move(action));

    actions_.push_back(std::move(action));
    if (!stack_) return;
    const uint32_t total = actions_.size() + stack_->GetTotalActions();
    if (total <= maxActions_) return;
    if (stack_->Prune(static_cast<int32_t>(total - maxActions_))) return;

    overflowed_ = true;
    for (std::unique_ptr<Action>& kept : actions_)
        Drop(std::move(kept));
    actions_.clear();
}

void Transaction::Drop(std::unique_ptr<Action> action) {
    if (action->OwnsRemovedObject()) dropped_.push_back(std::move(action));
}

bool Transaction::Undo(const EditContext& context) {
    for (auto action = actions_.rbegin(); action != actions_.rend(); ++action) {
        (*action)->Undo(context);
        if ((*action)->ChangesDocument()) context.Changes().SetModifiesScore(true);
    }
    return overflowed_;
}

void TransactionStack::Push(std::unique_ptr<Transaction> transaction) {
    total_ += transaction->GetCount();
    steps_.push_back(std::move(transaction));
}

std::unique_ptr<Transaction> TransactionStack::PopNewest() {
    std::unique_ptr<Transaction> newest = std::move(steps_.back());
    steps_.pop_back();
    total_ -= newest->GetCount();
    return newest;
}

bool TransactionStack::Prune(int32_t n) {
    while (n > 0 && !steps_.empty()) {
        const int32_t count = steps_.front()->GetCount();
        total_ -= count;
        n -= count;
        steps_.pop_front();
    }
    return n <= 0;
}

void TransactionStack::Clear() {
    total_ = 0;
    steps_.clear();
}
