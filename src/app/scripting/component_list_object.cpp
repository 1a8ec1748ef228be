/*
 * Lets scripts count, index, search and walk the components of one kind. The names are read once,
 * when the list object is made, and indexing and iteration work on that copy. Each element handed
 * out is a new object with its own copy of the name, so it does not depend on the list.
 */
#include "app/scripting/component_list_object.h"

#include "interpreter/sk_rvalue_array.h"

namespace {

class ComponentObject : public VellomarExecutable {
public:
    explicit ComponentObject(const ComponentName& name) : name_(name.name) {}

    String ToString() const override { return name_; }
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override {
        if (name != u"Name") return VellomarExecutable::GetAttribute(name, qualifier, value);
        value = name_;
        return true;
    }

private:
    const String name_;
};

class ComponentIterator : public skExecutableIterator {
public:
    // Refers to the names inside the ComponentListObject, which must therefore outlive the
    // iterator.
    explicit ComponentIterator(const std::vector<ComponentName>& names) : names_(names) {}

    bool Next(skRValue& value) override {
        if (next_ >= names_.size()) return false;
        value = skRValue(std::make_unique<ComponentObject>(names_[next_++]));
        return true;
    }

private:
    const std::vector<ComponentName>& names_;
    size_t next_ = 0;
};

} // namespace

ComponentListObject::ComponentListObject(ComponentKind kind) : components_(kind) {
    // The rescan comes first, so that the names listed next reflect what is there now.
    components_.Rescan();
    names_ = components_.ListComponents();
}

bool ComponentListObject::GetAttribute(const String& name, const String& qualifier,
                                       skRValue& value) {
    if (name != u"NumChildren") return VellomarExecutable::GetAttribute(name, qualifier, value);
    value = static_cast<int32_t>(names_.size());
    return true;
}

bool ComponentListObject::GetArrayMember(const skRValue& index, const String&, skRValue& value) {
    // Indexes count from 0. A negative one is refused before the cast to size_t would make it
    // huge.
    const int at = index.ToInteger();
    if (at < 0 || at >= static_cast<int>(names_.size())) return false;
    value = skRValue(std::make_unique<ComponentObject>(names_[static_cast<size_t>(at)]));
    return true;
}

bool ComponentListObject::CallMethod(const String& name, const skRValueArray& arguments,
                                     skRValue& result) {
    if (name != u"Contains" || arguments.Count() != 1)
        return VellomarExecutable::CallMethod(name, arguments, result);
    // Asks the component manager, not the names copied at the start.
    result = components_.Exists(arguments[0].ToString());
    return true;
}

std::unique_ptr<skExecutableIterator> ComponentListObject::CreateIterator() {
    return std::make_unique<ComponentIterator>(names_);
}
