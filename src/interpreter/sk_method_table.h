#pragma once

#include "interpreter/sk_rvalue_array.h"

#include <initializer_list>
#include <unordered_map>

// Methods that scripts call by name, with how many arguments each takes. The context is what all of
// them work on.
template <typename... Context>
class skMethodTable {
public:
    static constexpr int kAnyNumber = 1000000;

    struct Method {
        int fewest;
        int most;
        bool (*call)(Context... context, const skRValueArray& arguments, skRValue& result);
    };
    skMethodTable(std::initializer_list<std::pair<const String, Method>> methods)
        : methods_(methods) {}

    // Null for other names and a wrong number of arguments.
    const Method* Find(const String& name, const skRValueArray& arguments) const {
        const auto found = methods_.find(name);
        if (found == methods_.end()) return nullptr;
        const Method& method = found->second;
        const bool takesThem =
            arguments.Count() >= method.fewest && arguments.Count() <= method.most;
        return takesThem ? &method : nullptr;
    }

    // False when there is none, or it didn't handle the call.
    bool Call(const String& name, Context... context, const skRValueArray& arguments,
              skRValue& result) const {
        const Method* const method = Find(name, arguments);
        return method && method->call(context..., arguments, result);
    }

private:
    const std::unordered_map<String, Method> methods_;
};
