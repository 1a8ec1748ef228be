#pragma once

#include "core/text/text.h"
#include "score/housestyle/style_id.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

// All entries of one kind of a house style, in the order of their identifiers. It owns them;
// objects of the score point at them.
template <typename Entry>
class StyleTable {
public:
    using value_type = std::unique_ptr<Entry>;

    // Null for an identifier that is not set or not in the table.
    Entry* Find(const StyleId& id) const {
        const auto entry = byId_.find(&id.Text());
        return entry == byId_.end() ? nullptr : entry->second;
    }
    Entry* FindByName(const String& name) const {
        for (const auto& entry : entries_)
            if (entry->GetName() == name) return entry.get();
        return nullptr;
    }

    // The first entry of an identifier stays: another one, or one without identifier, is not
    // stored, and the answer is null.
    Entry* Add(std::unique_ptr<Entry> entry) {
        Entry* const added = entry.get();
        if (!added->GetId().IsSet() || Find(added->GetId())) return nullptr;
        entries_.insert(Place(added->GetId()), std::move(entry));
        byId_.emplace(&added->GetId().Text(), added);
        return added;
    }
    // For ScoreInStream::Records.
    void push_back(std::unique_ptr<Entry> entry) { Add(std::move(entry)); }
    std::unique_ptr<Entry> Remove(const StyleId& id) {
        if (!Find(id)) return nullptr;
        byId_.erase(&id.Text());
        const auto place = Place(id);
        std::unique_ptr<Entry> removed = std::move(*place);
        entries_.erase(place);
        return removed;
    }
    void Clear() {
        byId_.clear();
        entries_.clear();
    }

    // For a new entry of a user.
    int32_t GetNextUserNumber() const {
        int32_t highest = 0;
        for (const auto& entry : entries_)
            highest = std::max(highest, entry->GetId().GetUserNumber());
        return highest == INT32_MAX ? highest : highest + 1;
    }

    // "Title" becomes "Title (2)" when another entry has that name.
    void MakeNameUnique(Entry& entry) {
        const String name = entry.GetName();
        String candidate = name;
        for (int number = 2; IsNameTaken(candidate, entry); ++number)
            candidate = NumberName(name, number);
        entry.SetName(candidate);
    }
    // The first entry of that name that is accepted, also when its name was taken as it came.
    template <typename Accept>
    Entry* FindOfName(const String& name, Accept accept) const {
        String candidate = name;
        for (int number = 2; FindByName(candidate); ++number) {
            for (const auto& entry : entries_)
                if (entry->GetName() == candidate && accept(*entry)) return entry.get();
            candidate = NumberName(name, number);
        }
        return nullptr;
    }
    static String NumberName(const String& name, int number) {
        return name + u" (" + String(number) + u")";
    }

    int Count() const { return static_cast<int>(entries_.size()); }
    bool IsEmpty() const { return entries_.empty(); }
    Entry& At(int index) const { return *entries_[index]; }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

private:
    auto Place(const StyleId& id) {
        return std::lower_bound(
            entries_.begin(), entries_.end(), id,
            [](const auto& entry, const StyleId& b) { return entry->GetId() < b; });
    }
    bool IsNameTaken(const String& name, const Entry& except) const {
        return std::any_of(entries_.begin(), entries_.end(), [&](const auto& entry) {
            return entry.get() != &except && entry->GetName() == name;
        });
    }

    std::vector<std::unique_ptr<Entry>> entries_;
    std::unordered_map<const String*, Entry*> byId_; // texts of identifiers exist once
};
