#pragma once

#include "core/tree/tree_node.h"

#include <concepts>
#include <memory>

// A setting is a child of its section, found by its key. One that is missing keeps its value.
template <typename T>
void ReadSetting(const TreeNode& section, const String& key, T& value) {
    if constexpr (std::same_as<T, String>)
        value = section.GetString(key, value);
    else if constexpr (std::same_as<T, bool>)
        value = section.GetBool(key, value);
    else if constexpr (std::same_as<T, int64_t>)
        value = section.GetInt64(key, value);
    else if constexpr (std::floating_point<T>)
        value = section.GetFloat(key, value);
    else
        value = static_cast<T>(section.GetInt(key, static_cast<int32_t>(value)));
}

// Takes the place of what the section holds under the key.
template <typename T>
void WriteSetting(TreeNode& section, const String& key, const T& value) {
    if constexpr (std::same_as<T, String> || std::same_as<T, bool> || std::same_as<T, int64_t>)
        section.SetChild(std::make_unique<TreeNode>(key, value));
    else if constexpr (std::floating_point<T>)
        section.SetChild(std::make_unique<TreeNode>(key, double{value}));
    else
        section.SetChild(std::make_unique<TreeNode>(key, static_cast<int32_t>(value)));
}

// Settings with a node of their own: `forEach` calls what it is given with every key and value, so
// that one list serves both directions. Without the node, all keep their values.
template <typename ForEach>
void ReadSettings(const TreeNode& section, const String& label, ForEach forEach) {
    if (const TreeNode* const node = section.FindChild(label))
        forEach([&](const String& key, auto& value, const auto&...) {
            ReadSetting(*node, key, value);
        });
}

template <typename ForEach>
void WriteSettings(TreeNode& section, const String& label, ForEach forEach) {
    auto node = std::make_unique<TreeNode>(label);
    forEach([&](const String& key, const auto& value, const auto&...) {
        WriteSetting(*node, key, value);
    });
    section.SetChild(std::move(node));
}
