#pragma once

#include "interpreter/sk_nodes.h"
#include "interpreter/sk_variable_table.h"

// The variables of one run of a method: by number for the names that its text has, by name for
// those that it works out.
class skLocals {
public:
    explicit skLocals(const skMethodNode& method) : method_(method), values_(method.slots.size()) {}

    const skRValue* Find(const skName& name) const {
        if (name.slot < 0) return others_.Find(name.text);
        const std::optional<skRValue>& value = values_[static_cast<size_t>(name.slot)];
        return value ? &*value : nullptr;
    }
    const skRValue* Find(const String& name) const { return Find(method_.NameOf(name)); }
    // For names that the method's text has; null for others.
    skRValue* FindWritten(const skName& name) {
        if (name.slot < 0) return nullptr;
        std::optional<skRValue>& value = values_[static_cast<size_t>(name.slot)];
        return value ? &*value : nullptr;
    }

    void Set(const skName& name, skRValue value) {
        if (name.slot < 0)
            others_.Set(name.text, std::move(value));
        else
            values_[static_cast<size_t>(name.slot)] = std::move(value);
    }

private:
    const skMethodNode& method_;
    std::vector<std::optional<skRValue>> values_;
    skVariableTable others_;
};
