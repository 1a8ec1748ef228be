/*
 * Answers the interpreter's requests for attributes, array members, method calls and iteration
 * from the list of loaded plug-ins.
 */
#pragma once

#include "interpreter/vellomar_executable.h"

class PluginList;

// The plug-ins that are loaded, as scripts see them.
class PluginListObject : public VellomarExecutable {
public:
    explicit PluginListObject(const PluginList& plugins) : plugins_(plugins) {}

    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool GetArrayMember(const skRValue& index, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
    std::unique_ptr<skExecutableIterator> CreateIterator() override;

private:
    // Borrowed and read-only: the list has to outlive every object made from it.
    const PluginList& plugins_;
};
