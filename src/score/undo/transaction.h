#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

class Action;
class EditContext;

// One step that can be undone: the records of everything that an edit changed.
class Transaction {
public:
    explicit Transaction(const String& name);
    ~Transaction();

    void AddAction(std::unique_ptr<Action> action);
    // Undoes the records, newest first.
    void Undo(const EditContext& context);
    void Forget(); // the records

    uint32_t GetCount() const { return static_cast<uint32_t>(actions_.size()); }
    const String& GetName() const { return name_; }
    void SetName(const String& name) { name_ = name; }
    bool IsSignificant() const { return significant_; }

private:
    String name_;
    bool significant_ = false;
    std::vector<std::unique_ptr<Action>> actions_; // oldest first
};

// The steps that can be undone, or redone.
class TransactionStack {
public:
    static constexpr uint32_t kNoLimit = UINT32_MAX;

    // The oldest steps go until there are no more records than the limit; the new one stays.
    void Push(std::unique_ptr<Transaction> transaction, uint32_t limit = kNoLimit);
    std::unique_ptr<Transaction> PopNewest();
    const Transaction* Newest() const { return steps_.empty() ? nullptr : steps_.back().get(); }
    void Clear();

    int GetCount() const { return static_cast<int>(steps_.size()); }
    // 0 is the newest step.
    const Transaction& GetStep(int index) const { return *steps_[steps_.size() - 1 - index]; }

private:
    std::deque<std::unique_ptr<Transaction>> steps_; // oldest first
    uint32_t total_ = 0;
};
