#pragma once

#include "score/parts/part_id_set.h"
#include "score/parts/part_selection.h"

#include <cstdint>
#include <memory>

class Action;
class ChangedBars;
class StaveBase;
class String;
class Transaction;

// What every edit carries along: the part it is for, the transaction that records how to undo it
// (none while a score is read or built), and the record of what it changed. Copies share both.
class EditContext : public PartSelection {
public:
    explicit EditContext(int32_t part = kFullScore, Transaction* transaction = nullptr);
    EditContext(const PartSelection& selection, Transaction* transaction);
    // The same edit for another part.
    EditContext(const PartSelection& selection, const EditContext& edit);

    Transaction* GetTransaction() const { return transaction_; }
    bool IsRecording() const { return transaction_ != nullptr; }
    ChangedBars& Changes() const { return *changes_; }

    // Hands an undo record to the open transaction; without one the record is dropped.
    void AddAction(std::unique_ptr<Action> action) const;
    int32_t GetActionCount() const;

private:
    Transaction* transaction_;
    std::shared_ptr<ChangedBars> changes_;
};

// An edit of something that stands in a bar: item setters mark this bar as changed.
class BarEditContext : public EditContext {
public:
    // Edits of notes want the stave: the parts that show it are brought up to date.
    BarEditContext(const EditContext& edit, int barIndex, StaveBase* ofStave = nullptr)
        : EditContext(edit), bar(static_cast<uint16_t>(barIndex)), stave(ofStave) {}

    uint16_t bar; // index in the score's bar list; 0 is the entry before the first real bar
    StaveBase* stave;
};

// An edit of one stave in the full score and in every part that shows it.
class PartEditContext : public EditContext {
public:
    PartEditContext(const EditContext& edit, PartIdSet partsOfStave)
        : EditContext(edit), parts(std::move(partsOfStave)) {}

    PartIdSet parts; // the full score is one of them
};
