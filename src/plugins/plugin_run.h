#pragma once

#include "core/non_copyable.h"
#include "plugins/plugin_list_owner.h"

// A run of scripts, from its start until it ends, whatever ends it: the user can stop it but does
// nothing else meanwhile, and all that it changes is one step, of this name. Whoever runs a method
// has one.
class PluginRun : NonCopyable {
public:
    PluginRun(PluginListOwner& owner, const String& name) : owner_(owner), name_(name) {
        owner_.PluginRunStarting(name_);
    }
    ~PluginRun() { owner_.PluginRunFinished(name_); }

private:
    PluginListOwner& owner_;
    const String name_;
};
