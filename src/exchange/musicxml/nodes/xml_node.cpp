/*
 * Copies an element with all below it, and answers questions about its attributes and direct
 * children. Searches run in file order and stop at the first match, so further children of the
 * same name are reached through GetChildren.
 */
#include "exchange/musicxml/nodes/xml_node.h"

#include <algorithm>

String XMLNode::GetAttribute(TextRef name) const {
    for (const Attribute& attribute : attributes_)
        if (attribute.name.Equals(name)) return attribute.value;
    return {};
}

std::unique_ptr<XMLNode> XMLNode::Copy() const {
    auto copy = std::make_unique<XMLNode>(name_);
    copy->text_ = text_;
    copy->attributes_ = attributes_;
    // Each node owns its children, so they are copied one by one down to the leaves.
    for (const auto& child : children_)
        copy->children_.push_back(child->Copy());
    return copy;
}

const XMLNode* XMLNode::Find(TextRef name) const {
    for (const auto& child : children_)
        if (child->Is(name)) return child.get();
    return nullptr;
}

int XMLNode::Count(TextRef name) const {
    return static_cast<int>(
        std::ranges::count_if(children_, [&](const auto& child) { return child->Is(name); }));
}

String XMLNode::GetTextOf(TextRef name) const {
    const XMLNode* const child = Find(name);
    return child ? child->GetText() : String();
}

int XMLNode::GetIntOf(TextRef name, int missing) const {
    const XMLNode* const child = Find(name);
    // The fallback is for a missing child alone; one without text goes to ToInt.
    return child ? child->GetText().ToInt() : missing;
}

float XMLNode::GetFloatOf(TextRef name, float missing) const {
    const XMLNode* const child = Find(name);
    return child ? child->GetText().ToFloat() : missing;
}
