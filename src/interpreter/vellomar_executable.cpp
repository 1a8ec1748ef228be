/*
 * Attributes are compared by exact name, and an unknown one gives false with the value left as it
 * was; method calls try the built-in methods first and the base class only when those decline.
 */
#include "interpreter/vellomar_executable.h"

#include "interpreter/built_in_methods.h"

bool VellomarExecutable::GetAttribute(const String& name, const String&, skRValue& value) {
    if (name == u"Self")
        value = skRValue::Borrow(this);
    else if (name == u"True")
        value = true;
    else if (name == u"False")
        value = false;
    else
        return false;
    return true;
}

bool VellomarExecutable::CallMethod(const String& name, const skRValueArray& arguments,
                                    skRValue& result) {
    return CallBuiltInMethod(name, arguments, result) ||
           skExecutable::CallMethod(name, arguments, result);
}
