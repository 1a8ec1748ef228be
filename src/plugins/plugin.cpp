/*
 * Stores what identifies a plug-in and takes a command number for it.
 */
#include "plugins/plugin.h"

#include "commands/command_table.h"

Plugin::Plugin(PluginListOwner& owner, const ComponentName& name, const FileName& file)
    : owner_(owner), name_(name), file_(file), commandId_(CommandTable::NextPluginCommandId()) {}
