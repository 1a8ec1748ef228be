#pragma once

#include "core/text.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

class Action;
class EditContext;
class TransactionStack;

// One step that can be undone: the records of everything that an edit changed.
class Transaction {
public:
    explicit Transaction(const String& name);
    // Keeps the stack and this transaction together within maxActions, dropping the oldest steps.
    Transaction(const String& name, uint32_t maxActions, TransactionStack* stack);
    ~Transaction();

    void AddAction(std::unique_ptr<Action> action);
    // Undoes the records, newest first. True when there were too many to keep.
    bool Undo(const EditContext& context);

    int32_t GetCount() const { return static_cast<int32_t>(actions_.size()); }
    const String& GetName() const { return name_; }
    bool IsOverflowed() const { return overflowed_; }
    bool IsSignificant() const { return significant_; }

private:
    void Drop(std::unique_ptr<Action> action);

    String name_;
    uint32_t maxActions_ = 0;
    TransactionStack* stack_ = nullptr;
    bool overflowed_ = false;
    bool significant_ = false;
    std::vector<std::unique_ptr<Action>> actions_; // oldest first

    // Removal records own what they removed, and the edit may still look at it: once the
    // transaction overflowed, those records live here, unused, until the edit has ended.
    std::vector<std::unique_ptr<Action>> dropped_;
};

// The steps that can be undone, or redone.
class TransactionStack {
public:
    void Push(std::unique_ptr<Transaction> transaction);
    std::unique_ptr<Transaction> PopNewest();
    const Transaction* Newest() const { return steps_.empty() ? nullptr : steps_.back().get(); }
    // Drops the oldest steps until n records are gone; false when there were fewer.
    bool Prune(int32_t n);
    void Clear();

    int32_t GetTotalActions() const { return total_; }
    int GetCount() const { return static_cast<int>(steps_.size()); }
    // 0 is the newest step.
    const Transaction& GetStep(int index) const { return *steps_[steps_.size() - 1 - index]; }

private:
    std::deque<std::unique_ptr<Transaction>> steps_; // oldest first
    int32_t total_ = 0;
};
