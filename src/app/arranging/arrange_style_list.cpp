/*
 * Loads the arrange styles from component files and keeps them in memory, with the chosen one
 * remembered by name. Adding and deleting change the files first and then load everything again.
 * Saving writes the file alone, so a caller changes the style in the list itself.
 */
#include "app/arranging/arrange_style_list.h"

#include "core/tree/tree_node.h"

#include <algorithm>

namespace {

// Shared by all lists, so the choice outlasts the list it was made in.
String& NameOfCurrent() {
    static auto* const name = new String;
    return *name;
}

} // namespace

ArrangeStyleList::ArrangeStyleList(NotAgainMessages& messages)
    : files_(ComponentKind::ArrangeStyles, &messages) {
    files_.Rescan();
    Load();
}

void ArrangeStyleList::Load() {
    // Every ArrangeStyle pointer handed out before ends here.
    styles_.clear();
    for (const ComponentName& component : files_.ListComponents())
        if (const auto tree = files_.LoadComponentTree(component))
            styles_.push_back(std::make_unique<ArrangeStyle>(*tree, component.name));
}

ArrangeStyle* ArrangeStyleList::GetCurrent() const {
    if (styles_.empty()) return nullptr;
    const auto found = std::ranges::find_if(
        styles_, [](const auto& style) { return style->name == NameOfCurrent(); });
    return found == styles_.end() ? styles_.front().get() : found->get();
}

void ArrangeStyleList::Select(const ArrangeStyle& style) {
    NameOfCurrent() = style.name;
}

bool ArrangeStyleList::Save(const ArrangeStyle& style) {
    TreeNode tree(u"ArrangeStyle");
    style.Write(tree);
    return files_.SaveComponentTree(style.name, tree, TreeNodeForm::Text8);
}

bool ArrangeStyleList::Add(ArrangeStyle style) {
    TreeNode tree(u"ArrangeStyle");
    style.Write(tree);
    ComponentName component(style.name);
    if (!files_.CreateComponent(component, tree, VellomarComponentManager::IfExists::Ask,
                                TreeNodeForm::Text8))
        return false;
    // Taken back from the component, in case creating it changed the name.
    style.name = component.name;
    Select(style);
    Load();
    return true;
}

// The user's own may have hidden one that comes with the editor: that is there again.
bool ArrangeStyleList::Delete(const ArrangeStyle& style) {
    if (!files_.DeleteComponent(style.name)) return false;
    // The style may be one of those destroyed here, so it is not used afterwards.
    Load();
    return true;
}
