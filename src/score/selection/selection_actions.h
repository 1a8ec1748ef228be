/*
 * Each record keeps what was there before a change, and its Undo puts that back through the
 * changing methods of the list or the entry. These get the edit context: SetMask, for one, records
 * again while it is recording, which gives the way back. Entries are held by shared_ptr, so one
 * that has left the list lives as long as its record.
 */
#pragma once

#include "score/selection/music_selection_list.h"
#include "score/undo/action.h"

// The undo records of the selection. None of them makes the score unsaved.
class SelectionAction : public Action {
public:
    bool ChangesDocument() const override { return false; }

protected:
    SelectionAction(Kind kind, MusicSelectionList& selection)
        : Action(kind), selection_(selection) {}

    MusicSelectionList& selection_;
};

class SelectionEntryAction : public SelectionAction {
public:
    // The index matters only for a removed entry, which goes back to its old place; an added one
    // is found by itself.
    SelectionEntryAction(Kind kind, MusicSelectionList& selection, std::shared_ptr<Selection> entry,
                         int index)
        : SelectionAction(kind, selection), entry_(std::move(entry)), index_(index) {}

    void Undo(const EditContext& edit) override {
        SetDone();
        if (GetKind() == Kind::Removed)
            selection_.InsertEntry(entry_, index_, edit);
        else
            selection_.RemoveEntry(*entry_, edit);
    }

private:
    std::shared_ptr<Selection> entry_;
    int index_;
};

// Which parts of an object were selected. The entry may have left the selection since.
class SelectionMaskAction : public Action {
public:
    SelectionMaskAction(std::shared_ptr<Selection> entry, const BitMask192& mask)
        : Action(Kind::Changed), entry_(std::move(entry)), mask_(mask) {}

    // If the entry has this mask already, SetMask does nothing and records nothing.
    void Undo(const EditContext& edit) override {
        SetDone();
        entry_->SetMask(mask_, edit);
    }
    // This record knows no list and so cannot derive from SelectionAction; it has to say this for
    // itself.
    bool ChangesDocument() const override { return false; }

private:
    std::shared_ptr<Selection> entry_;
    BitMask192 mask_;
};

// All entries at once; also what brings them back is undone by clearing.
class SelectionClearedAction : public SelectionAction {
public:
    SelectionClearedAction(MusicSelectionList& selection, MusicSelectionList::EntryList entries)
        : SelectionAction(Kind::Removed, selection), entries_(std::move(entries)) {}
    explicit SelectionClearedAction(MusicSelectionList& selection)
        : SelectionAction(Kind::Added, selection) {}

    void Undo(const EditContext& edit) override {
        SetDone();
        // The entries move out of the record, so it can bring them back only once.
        if (GetKind() == Kind::Removed)
            selection_.RestoreEntries(std::move(entries_), edit);
        else
            selection_.Clear(edit);
    }

private:
    MusicSelectionList::EntryList entries_;
};

class SelectionRangeAction : public SelectionAction {
public:
    // Takes the mode along with the range, because a multiple selection keeps a range too: the
    // range alone would not tell which mode to go back to.
    SelectionRangeAction(MusicSelectionList& selection, const SelectionRange& range, bool isRange)
        : SelectionAction(Kind::Changed, selection), range_(range), isRange_(isRange) {}

    void Undo(const EditContext& edit) override {
        SetDone();
        selection_.RestoreRange(range_, isRange_, edit);
    }

private:
    SelectionRange range_;
    bool isRange_;
};
