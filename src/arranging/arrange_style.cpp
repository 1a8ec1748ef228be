/*
 * Reads a style from a tree of named values and writes it back under the same keys, so a change to
 * one side needs the same change in the other. Sections keep their order in both directions,
 * because it is their rank.
 */
#include "arranging/arrange_style.h"

#include "core/tree/tree_node.h"

ArrangeStyle::ArrangeStyle(const TreeNode& node, const String& componentName)
    : sectionize(static_cast<Order>(node.GetInt(u"Sectionize"))),
      bunching(static_cast<Bunch>(node.GetInt(u"Bunching"))),
      shortDescription(node.GetString(u"ShortDescription")),
      longDescription(node.GetString(u"LongDescription")), name(componentName) {
    TreeNodeIterator walk(node.FindChild(u"Sections"));
    while (const TreeNode* const child = walk.Next())
        sections.emplace_back(*child);
}

void ArrangeStyle::Write(TreeNode& node) const {
    node.AddChild(u"Sectionize", static_cast<int32_t>(sectionize));
    node.AddChild(u"Bunching", static_cast<int32_t>(bunching));
    node.AddChild(u"ShortDescription", shortDescription);
    node.AddChild(u"LongDescription", longDescription);
    TreeNode& list = *node.AddChild(u"Sections");
    for (const ArrangeSection& section : sections)
        section.Write(*list.AddChild(u"Section"));
}

ArrangeStyle ArrangeStyle::Copy() const {
    ArrangeStyle copy = *this;
    // The name takes part in operator==, so a copy of a named style differs from it in that alone.
    copy.name = String();
    return copy;
}

int ArrangeStyle::MoveSection(int index, bool towardsEnd) {
    const int count = static_cast<int>(sections.size());
    // -1 means that there is no such section. At the end of the list the index comes back
    // unchanged: of three sections, 1 moves to 2, and 2 stays 2.
    if (index < 0 || index >= count) return -1;
    const int target = towardsEnd ? index + 1 : index - 1;
    if (target < 0 || target >= count) return index;
    std::swap(sections[index], sections[target]);
    return target;
}
