#pragma once

#include "core/text/text.h"

#include <functional>
#include <memory>
#include <vector>

class VellomarCommandSet;

// The shortcut sets as the preferences dialog has changed them. Files and what is in use stay as
// they are until Save.
class EditedCommandSets {
public:
    using Loader = std::function<std::unique_ptr<VellomarCommandSet>(const String& name)>;
    explicit EditedCommandSets(Loader load) : load_(std::move(load)) {}

    // Of that name, else the default set.
    std::shared_ptr<VellomarCommandSet> Get(const String& name);
    void Rename(const String& from, const String& to);
    void Forget(const String& name);
    std::vector<String> Save() const; // answers those that could not be written

private:
    using Sets = std::vector<std::shared_ptr<VellomarCommandSet>>;
    Sets::iterator Find(const String& name);

    Loader load_;
    Sets sets_;
};
