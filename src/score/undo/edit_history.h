#pragma once

#include "score/edit_context.h"
#include "score/undo/transaction.h"

#include <cstdint>
#include <memory>
#include <vector>

class Music;

// The steps of a score's edits that can be undone and redone.
//
// Every edit runs between Begin and End, in the context that Begin answers. Undoing a step records
// the opposite one, which is what redo undoes.
class EditHistory {
public:
    static constexpr uint32_t kDefaultMaxActions = 90000;

    explicit EditHistory(Music& music) : music_(music) {}

    EditContext Begin(const String& name, int32_t part);
    // True when there was something to undo. The context must not be used for further edits.
    bool End(EditContext& edit);
    bool IsEditing() const { return !open_.empty(); }

    void Undo();
    void Redo();
    const TransactionStack& UndoSteps() const { return undo_; }
    const TransactionStack& RedoSteps() const { return redo_; }
    void Clear();
    // More records than this are not kept: the oldest steps go. Forgets the present history.
    void SetMaxActions(uint32_t count);

    // Changes with every edit, undo and redo: for caches.
    uint32_t GetChangeCount() const { return changeCount_; }

private:
    void Finish(const EditContext& edit);

    Music& music_;
    TransactionStack undo_;
    TransactionStack redo_;
    std::vector<std::unique_ptr<Transaction>> open_; // an edit can begin others
    uint32_t maxActions_ = kDefaultMaxActions;
    uint32_t changeCount_ = 0;
};

// Ends an edit when it goes out of scope, however the edit ended: what was done can be undone.
class ScopedEdit : public EditContext {
public:
    ScopedEdit(Music& music, const String& name, int32_t part = kFullScore);
    ~ScopedEdit();

private:
    Music& music_;
};
