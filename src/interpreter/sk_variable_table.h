/*
 * Keeps one value for each name in a hash table, where setting a known name replaces its value in
 * place.
 */
#pragma once

#include "interpreter/sk_rvalue.h"

#include <unordered_map>

// Variables by name.
class skVariableTable {
public:
    int Count() const { return static_cast<int>(values_.size()); }

    void Set(const String& name, skRValue value) {
        values_.insert_or_assign(name, std::move(value));
    }
    bool Get(const String& name, skRValue& value) const {
        const skRValue* const found = Find(name);
        // Without such a variable, the caller's value stays as it was.
        if (found) value = *found;
        return found != nullptr;
    }
    // Null when there is none. Setting other variables doesn't move it.
    const skRValue* Find(const String& name) const {
        const auto found = values_.find(name);
        return found == values_.end() ? nullptr : &found->second;
    }
    // Ends pointers that Find gave for this name; an unknown name is ignored.
    void Remove(const String& name) { values_.erase(name); }

private:
    std::unordered_map<String, skRValue> values_;
};
