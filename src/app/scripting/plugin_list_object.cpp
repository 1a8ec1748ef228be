/*
 * Lets scripts count, index, search and walk the loaded plug-ins. Counting and indexing ask the
 * plug-in list at each call, so they follow its changes. The elements handed out are copies of a
 * plug-in's name and file path.
 */
#include "app/scripting/plugin_list_object.h"

#include "interpreter/sk_rvalue_array.h"
#include "plugins/plugin_list.h"
#include "plugins/script_plugin.h"
#include "scripting/file_objects.h"

namespace {

// It shows what the plug-in was called when it was asked for: scripts may keep it longer than the
// plug-in is loaded.
class PluginObject : public VellomarExecutable {
public:
    // The cast relies on each plug-in that is not a DLL being a ScriptPlugin. These show their
    // menu text as the name.
    explicit PluginObject(const Plugin& plugin)
        : name_(plugin.IsDllPlugin() ? plugin.GetName()
                                     : static_cast<const ScriptPlugin&>(plugin).GetMenuText()),
          file_(plugin.GetFile().ToString()) {}

    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override {
        if (name == u"Name")
            value = name_;
        else if (name == u"File")
            value = skRValue(std::make_unique<FileObject>(file_));
        else
            return VellomarExecutable::GetAttribute(name, qualifier, value);
        return true;
    }

private:
    const String name_;
    const String file_;
};

class PluginIterator : public skExecutableIterator {
public:
    // Keeps a reference, so the list must outlive the iterator. Next compares with the current
    // count, and a list that has become shorter just ends the walk.
    explicit PluginIterator(const PluginList& plugins) : plugins_(plugins) {}

    bool Next(skRValue& value) override {
        if (next_ >= plugins_.Count()) return false;
        value = skRValue(std::make_unique<PluginObject>(*plugins_.At(next_++)));
        return true;
    }

private:
    const PluginList& plugins_;
    int next_ = 0;
};

} // namespace

bool PluginListObject::GetAttribute(const String& name, const String& qualifier, skRValue& value) {
    if (name != u"NumChildren") return VellomarExecutable::GetAttribute(name, qualifier, value);
    value = plugins_.Count();
    return true;
}

bool PluginListObject::GetArrayMember(const skRValue& index, const String&, skRValue& value) {
    const int at = index.ToInteger();
    // Indexes run from 0 to the count less one. Others answer false and leave the value alone.
    if (at < 0 || at >= plugins_.Count()) return false;
    value = skRValue(std::make_unique<PluginObject>(*plugins_.At(at)));
    return true;
}

bool PluginListObject::CallMethod(const String& name, const skRValueArray& arguments,
                                  skRValue& result) {
    if (name != u"Contains" || arguments.Count() != 1)
        return VellomarExecutable::CallMethod(name, arguments, result);
    const String wanted = arguments[0].ToString();
    // The text may be a path or a name, and a match of either kind is enough.
    result = plugins_.FindByPath(wanted) || plugins_.FindByName(wanted);
    return true;
}

std::unique_ptr<skExecutableIterator> PluginListObject::CreateIterator() {
    return std::make_unique<PluginIterator>(plugins_);
}
