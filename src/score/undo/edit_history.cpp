#include "score/undo/edit_history.h"

#include "score/changed_bars.h"
#include "score/instruments/name_margins.h"
#include "score/music.h"
#include "score/undo/action.h"

#include <algorithm>

EditContext EditHistory::Begin(const String& name, int32_t part) {
    open_.push_back(std::make_unique<Transaction>(name, maxActions_, &undo_));
    ++changeCount_;
    return EditContext(part, open_.back().get());
}

bool EditHistory::End(EditContext& edit) {
    const auto place = std::find_if(open_.begin(), open_.end(), [&](const auto& transaction) {
        return transaction.get() == edit.GetTransaction();
    });
    if (place == open_.end()) return false;
    music_.UpdatePartPositions(edit);
    if (edit.Changes().InstrumentsChanged()) UpdateNameMargins(music_, edit);

    std::unique_ptr<Transaction> transaction = std::move(*place);
    open_.erase(place);
    edit.Changes().SetModifiesScore(transaction->IsSignificant());
    const bool hasRecords = transaction->GetCount() > 0;
    if (transaction->IsOverflowed()) {
        Clear();
    } else if (hasRecords) {
        undo_.Push(std::move(transaction));
        redo_.Clear();
    }
    Finish(edit);
    return hasRecords;
}

void EditHistory::Undo() {
    if (undo_.GetCount() == 0) return;
    const std::unique_ptr<Transaction> step = undo_.PopNewest();
    auto opposite = std::make_unique<Transaction>(step->GetName());
    const EditContext context(kFullScore, opposite.get());
    context.Changes().ClearRestoreSelection();
    step->Undo(context);
    redo_.Push(std::move(opposite));
    Finish(context);
}

void EditHistory::Redo() {
    if (redo_.GetCount() == 0) return;
    const std::unique_ptr<Transaction> step = redo_.PopNewest();
    auto opposite = std::make_unique<Transaction>(step->GetName(), maxActions_, &undo_);
    const EditContext context(kFullScore, opposite.get());
    context.Changes().ClearRestoreSelection();
    step->Undo(context);
    if (opposite->IsOverflowed())
        Clear();
    else
        undo_.Push(std::move(opposite));
    Finish(context);
}

void EditHistory::Finish(const EditContext& edit) {
    music_.RecomputeBarStarts(); // bars may have other lengths again
    ++changeCount_;
    music_.NotifyChanges(edit);
}

void EditHistory::Clear() {
    undo_.Clear();
    redo_.Clear();
    ++changeCount_;
}

void EditHistory::SetMaxActions(uint32_t count) {
    maxActions_ = count;
    Clear();
}

ScopedEdit::ScopedEdit(Music& music, const String& name, int32_t part)
    : EditContext(music.GetHistory().Begin(name, part)), music_(music) {}

ScopedEdit::~ScopedEdit() {
    music_.GetHistory().End(*this);
}
