/*
 * Keeps one edited object for each set name, whatever its case, and writes them together in Save.
 * Sets are loaded when first asked for.
 */
#include "app/preferences/edited_command_sets.h"

#include "commands/vellomar_command_set.h"
#include "components/shortcut_sets.h"

#include <algorithm>

EditedCommandSets::Sets::iterator EditedCommandSets::Find(const String& name) {
    return std::ranges::find_if(sets_,
                                [&](const auto& set) { return set->GetName().EqualsNoCase(name); });
}

std::shared_ptr<VellomarCommandSet> EditedCommandSets::Get(const String& name) {
    if (const auto found = Find(name); found != sets_.end()) return *found;
    std::shared_ptr<VellomarCommandSet> loaded = load_(name);
    // The loader can answer with a set of another name. A second search keeps two objects for the
    // same set from collecting different edits.
    if (const auto found = Find(loaded->GetName()); found != sets_.end()) return *found;
    return sets_.emplace_back(std::move(loaded));
}

void EditedCommandSets::Rename(const String& from, const String& to) {
    if (from.EqualsNoCase(to)) return;
    Forget(to); // it was replaced
    if (const auto found = Find(from); found != sets_.end()) (*found)->SetName(to);
}

void EditedCommandSets::Forget(const String& name) {
    // Whoever still shares the set keeps it alive; it is just no longer found or saved here.
    if (const auto found = Find(name); found != sets_.end()) sets_.erase(found);
}

std::vector<String> EditedCommandSets::Save() const {
    ShortcutSets files;
    std::vector<String> failed;
    // A set that cannot be written does not stop the others.
    for (const auto& set : sets_)
        if (!set->IsDefaultSet() && files.IsUserSet(set->GetName()) && !files.Save(*set))
            failed.push_back(set->GetName());
    return failed;
}
