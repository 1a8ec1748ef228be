/*
 * Lists, loads, saves and deletes shortcut sets as components of one kind; the manager, scanned
 * once on construction, holds the index that the methods work on. Names from ListSets may carry a
 * marker for display, which DeleteSet strips, whereas LoadNamed and Save work with plain names.
 */
#include "components/shortcut_sets.h"

#include "commands/vellomar_command_set.h"
#include "core/resources/resource.h"
#include "core/text/text_functions.h"
#include "core/tree/tree_node.h"

ShortcutSets::ShortcutSets(NotAgainMessages* messages)
    : components_(ComponentKind::Shortcuts, messages) {
    components_.Rescan();
}

std::vector<String> ShortcutSets::ListSets() const {
    std::vector<String> names;
    for (const ComponentName& set : components_.ListComponents())
        names.push_back(components_.IsUserComponent(set) ? set.name + LoadResString() : set.name);
    return names;
}

std::unique_ptr<VellomarCommandSet> ShortcutSets::LoadNamed(const String& name,
                                                            const HouseStyle& base,
                                                            const HouseStyle* current) const {
    auto set = std::make_unique<VellomarCommandSet>();
    set->SetName(name);
    std::unique_ptr<TreeNode> tree = components_.LoadComponentTree(name);
    // An unknown or unreadable set falls back to the default one, and the name is changed with it,
    // so the caller can tell. If that has no tree either, the set is returned without Load having
    // run.
    if (!tree) {
        set->SetName(VellomarCommandSet::DefaultSetName());
        tree = components_.LoadComponentTree(set->GetName());
    }
    if (tree) set->Load(*tree, base, current);
    return set;
}

bool ShortcutSets::Save(const VellomarCommandSet& set) {
    if (set.IsDefaultSet()) return false;
    const std::unique_ptr<TreeNode> tree = set.ToTreeNode();
    ComponentName name(set.GetName());
    // A user's set is overwritten where it lies; any other name gets a file in the user's folder.
    if (components_.IsUserComponent(name)) return components_.SaveComponentTree(name, *tree);
    return components_.CreateComponent(name, *tree, VellomarComponentManager::IfExists::Replace);
}

bool ShortcutSets::SaveCopy(VellomarCommandSet& set) {
    ComponentName name(set.GetName());
    const bool isSaved = components_.CreateComponent(
        name, *set.ToTreeNode(), VellomarComponentManager::IfExists::TakeOtherName);
    // CreateComponent wrote the name it settled on into name.
    if (isSaved) set.SetName(name.name);
    return isSaved;
}

bool ShortcutSets::DeleteSet(const String& listedName, bool isConfirmed) {
    String name = listedName;
    StripAfterMarker(name);
    return components_.DeleteComponent(name, isConfirmed);
}
