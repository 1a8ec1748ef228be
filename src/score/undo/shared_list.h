/*
 * Keeps shared objects in order and makes each insertion and removal undoable. Both go through
 * Record before the list changes, and undoing a record calls the opposite operation, which records
 * itself in turn for redo. Records refer to the list itself, so it must stay in place as long as
 * they exist.
 */
#pragma once

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/undo/action.h"

#include <memory>
#include <vector>

// A list of objects of the score whose changes can be undone. Undo records share what was removed.
template <typename T>
class SharedList {
public:
    using Entries = std::vector<std::shared_ptr<T>>;

    int Count() const { return static_cast<int>(entries_.size()); }
    T& operator[](int index) const { return *entries_[index]; }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }
    // Compares addresses, so an equal copy is not found.
    int IndexOf(const T& entry) const { // -1 when it is not in the list
        for (int i = 0; i < Count(); ++i)
            if (entries_[i].get() == &entry) return i;
        return -1;
    }

    // The index may run from 0 to Count(), which appends.
    T& Insert(std::shared_ptr<T> entry, int index, const EditContext& edit) {
        // Taken before the pointer is moved into the list, after which entry is empty.
        T& inserted = *entry;
        Record(Action::Kind::Added, entry, index, edit);
        entries_.insert(entries_.begin() + index, std::move(entry));
        return inserted;
    }
    T& Append(std::shared_ptr<T> entry, const EditContext& edit) {
        return Insert(std::move(entry), Count(), edit);
    }
    void RemoveAt(int index, const EditContext& edit) {
        // Has to come before the erase: the record shares the pointer and so keeps the object
        // alive for undo.
        Record(Action::Kind::Removed, entries_[index], index, edit);
        entries_.erase(entries_.begin() + index);
    }

private:
    class ListAction : public Action {
    public:
        ListAction(Kind kind, SharedList& list, std::shared_ptr<T> entry, int index)
            : Action(kind), list_(list), entry_(std::move(entry)), index_(index) {}

        void Undo(const EditContext& context) override {
            if (GetKind() == Kind::Added) return list_.RemoveAt(index_, context);
            // The saved index fits only if later changes were undone first, newest to oldest.
            list_.Insert(entry_, index_, context);
        }

    private:
        SharedList& list_;
        std::shared_ptr<T> entry_;
        int index_;
    };

    void Record(Action::Kind kind, const std::shared_ptr<T>& entry, int index,
                const EditContext& edit) {
        // Redrawing is noted even when the edit records nothing.
        edit.Changes().RedrawAllStaves();
        if (edit.IsRecording())
            edit.AddAction(std::make_unique<ListAction>(kind, *this, entry, index));
    }

    Entries entries_;
};
