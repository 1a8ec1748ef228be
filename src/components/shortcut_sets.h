#pragma once

#include "components/vellomar_component_manager.h"

class VellomarCommandSet;
class HouseStyle;

// The sets of keyboard shortcuts to choose from: the one that comes with the editor, and those that
// users saved.
class ShortcutSets {
public:
    explicit ShortcutSets(NotAgainMessages* messages = nullptr);

    std::vector<String> ListSets() const; // those of users are marked
    // The default set for a name that nothing has. The styles are those of
    // VellomarCommandSet::Load.
    std::unique_ptr<VellomarCommandSet> LoadNamed(const String& name, const HouseStyle& base,
                                                  const HouseStyle* current) const;
    bool Exists(const String& name) const { return components_.Exists(name); }
    bool IsUserSet(const String& name) const { return components_.IsUserComponent(name); }
    // False when it could not be written; the default set never is.
    bool Save(const VellomarCommandSet& set);
    // Under a name that is free, which the set takes.
    bool SaveCopy(VellomarCommandSet& set);
    bool DeleteSet(const String& listedName, bool isConfirmed = false); // else after a question

private:
    VellomarComponentManager components_;
};
