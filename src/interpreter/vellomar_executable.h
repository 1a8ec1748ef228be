#pragma once

#include "interpreter/sk_executable.h"

// Base of the program's own objects that scripts see. Classes hand on what they don't answer: then
// every object knows "Self" and the built-in methods.
class VellomarExecutable : public skExecutable {
public:
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
};
