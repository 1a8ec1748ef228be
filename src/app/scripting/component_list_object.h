#pragma once

#include "components/vellomar_component_manager.h"
#include "interpreter/vellomar_executable.h"

// The components of one kind, as scripts see them: those that are there when it is made.
class ComponentListObject : public VellomarExecutable {
public:
    explicit ComponentListObject(ComponentKind kind);

    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool GetArrayMember(const skRValue& index, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
    std::unique_ptr<skExecutableIterator> CreateIterator() override;

private:
    VellomarComponentManager components_;
    std::vector<ComponentName> names_;
};
