/*
 * Gives script objects their defaults: attributes, array members and typed walks are not handled,
 * while calls go to the common methods. A class that overrides CallMethod keeps those only if it
 * passes unknown names on.
 */
#include "interpreter/sk_executable.h"

#include "interpreter/built_in_methods.h"

bool skExecutable::SetAttribute(const String&, const String&, const skRValue&) {
    return false;
}

bool skExecutable::SetArrayMember(const skRValue&, const String&, const skRValue&) {
    return false;
}

bool skExecutable::GetAttribute(const String&, const String&, skRValue&) {
    return false;
}

bool skExecutable::GetArrayMember(const skRValue&, const String&, skRValue&) {
    return false;
}

bool skExecutable::CallMethod(const String& name, const skRValueArray& arguments,
                              skRValue& result) {
    return CallCommonMethod(name, arguments, result);
}

std::unique_ptr<skExecutableIterator> skExecutable::CreateTypedIterator(const String&) {
    return nullptr;
}

skRValue NullObject() {
    // One object serves every null. Equals compares addresses by default, so it finds them equal.
    static skExecutable object;
    return skRValue::Borrow(&object);
}
