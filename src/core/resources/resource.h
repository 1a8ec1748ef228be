#pragma once

#include <cstddef>
#include <memory>

#include "core/resources/res_id.h"

class TreeNode;

// The bytes of a resource. They belong to the resource library and stay while it is loaded.
struct ResourceData {
    const void* bytes = nullptr; // null when there is no such resource
    size_t size = 0;
};

// Any resource that is no text, by its type: "TreeNode", "TEXT". The library of the user's language
// is searched first, then the program.
ResourceData LoadRawResource(const ResId& id, TextRef type);

// Who finds them. Set once at start, by whoever opens the resource library.
using ResourceDataFinder = ResourceData (*)(const ResId& id, TextRef type);
void SetResourceDataFinder(ResourceDataFinder finder);

// The tree of a "TreeNode" resource; null when it is missing or damaged.
std::unique_ptr<TreeNode> LoadTreeNodeResource(const ResId& id);
std::unique_ptr<TreeNode> LoadTreeNodeResource(const String& name);

// What is appended to the names of the user's own components where they are listed.
String LoadResString();
