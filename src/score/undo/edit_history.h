#pragma once

#include "score/edit_context.h"
#include "score/undo/transaction.h"

#include <cstdint>
#include <functional>
#include <memory>

class Music;

// The steps of a score's edits that can be undone and redone.
//
// Every edit runs between Begin and End, in the context that Begin answers. Edits that begin before
// another one has ended belong to its step. Undoing a step records the opposite one, which is what
// redo undoes.
class EditHistory {
public:
    static constexpr uint32_t kDefaultMaxActions = 90000;

    explicit EditHistory(Music& music) : music_(music) {}

    EditContext Begin(const String& name, int32_t part);
    // True when there was something to undo. The context must not be used for further edits.
    bool End(EditContext& edit);
    // Takes everything back that the edit did, as if it had never begun: what could be undone and
    // redone before still can. Not for edits within another one, which only end.
    void Abandon(EditContext& edit);
    bool IsEditing() const { return openEdits_ > 0; }
    // An open edit has more than selected something: the score isn't marked as changed yet.
    bool HasOpenChanges() const { return open_ && open_->IsSignificant(); }
    // An edit turned out to be impossible half-way: as it ends, all that it did is undone and
    // forgotten.
    void TakeBackEdit() { isTakenBack_ = true; }

    // Several steps are told of once.
    void Undo(int steps = 1);
    void Redo(int steps = 1);
    const TransactionStack& UndoSteps() const { return undo_; }
    const TransactionStack& RedoSteps() const { return redo_; }
    void Clear();
    // More records than this are not kept: the oldest steps go. Forgets the present history.
    void SetMaxActions(uint32_t count);
    // Asked when a single step, which it is told by name, has more records than are kept: whether
    // the change shall stay and all that can be undone be forgotten. Else the step is undone again.
    void SetForgettingQuestion(std::function<bool(const String&)> mayForget) {
        mayForget_ = std::move(mayForget);
    }
    bool MayForget(const String& step) const; // the answer to the question
    // For edits that may never end: their records, and all steps before, go while they run. The
    // observers have to know of all changes then.
    bool IsOpenStepTooLarge() const { return open_ && open_->GetCount() > maxActions_; }
    void ForgetOpenStep();

    // Changes with every edit, undo and redo: for caches.
    uint32_t GetChangeCount() const { return changeCount_; }

private:
    void Keep(std::unique_ptr<Transaction> step, const EditContext& edit);
    void UndoStep(std::unique_ptr<Transaction> step, bool mayBeRedone = true);
    void KeepSelecting(std::unique_ptr<Transaction> step, const EditContext& edit);
    void ClearRedo();
    std::unique_ptr<Transaction> TakeBackSelecting(EditContext& context);
    void PlayBack(Transaction& step, const EditContext& edit);
    std::unique_ptr<Transaction> Reverse(Transaction& step, EditContext& context);
    void FollowNames(const EditContext& edit);
    void Finish(const EditContext& edit);

    Music& music_;
    TransactionStack undo_;
    TransactionStack redo_;
    // So many of the newest steps only selected something since the last undo. What can be redone
    // goes on from before them.
    int selectedSinceUndo_ = 0;
    std::unique_ptr<Transaction> open_;
    int openEdits_ = 0;
    bool isTakenBack_ = false;
    uint32_t maxActions_ = kDefaultMaxActions;
    uint32_t changeCount_ = 0;
    std::function<bool(const String&)> mayForget_;
};

// Ends an edit when it goes out of scope, however the edit ended: what was done can be undone.
class ScopedEdit : public EditContext {
public:
    ScopedEdit(Music& music, const String& name, int32_t part = kFullScore);
    ~ScopedEdit();

    void Abandon(); // see EditHistory::Abandon

private:
    Music& music_;
};
