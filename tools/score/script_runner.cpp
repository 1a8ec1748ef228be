/*
 * Runs one method of a plug-in in an interpreter set up for that call. The score is wrapped once
 * in a script value, and the same value goes to the method as its argument and to the Application
 * object that answers for ActiveScore. The interpreter has to be current, with its trace callback,
 * constants and global in place, before the method is called.
 */
#include "script_runner.h"

#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "interpreter/script_members.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"
#include "scripting/editable_script_object.h"
#include "scripting/file_methods.h"
#include "scripting/script_constants.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"

#include <cstdio>

namespace {

class Printer : public skTraceCallback {
public:
    void Trace(const String& text) override { std::fputs(Utf8Buffer(text).Chars(), stdout); }
};

// The program as scripts see it; here it has one score and no windows.
class Application : public VellomarExecutable {
public:
    explicit Application(const skRValue& score) : score_(score) {}

    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override {
        if (name != u"ActiveScore") return VellomarExecutable::GetAttribute(name, qualifier, value);
        value = score_;
        return true;
    }
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override {
        // The base class gets the call only when CallFileMethod returns false.
        return CallFileMethod(name, arguments, result,
                              [](const DiskFile&, FileChange) { return true; }) ||
               VellomarExecutable::CallMethod(name, arguments, result);
    }

private:
    const skRValue score_;
};

} // namespace

void RunScript(const String& plugin, std::unique_ptr<TreeNode> members, const String& method,
               Score& score) {
    Printer printer;
    skInterpreter interpreter;
    skInterpreter::SetCurrent(&interpreter);
    interpreter.SetTraceCallback(&printer);
    LoadScriptConstants(LoadTreeNodeResource(ResId(150_tree)).get(), interpreter);

    const skRValue argument(std::make_unique<EditableScriptObject>(ScriptScore::Of(score)));
    Application application(argument);
    // The interpreter only borrows the object, so it must outlive the script. script and run are
    // declared after it and are therefore destroyed before it.
    interpreter.SetGlobal(u"Vellomar"_s, skRValue::Borrow(&application));
    ScriptMembers script(plugin, std::move(members));
    const ScriptRun run(plugin);
    skRValue result;
    if (!script.CallMethod(method, {argument}, result))
        throw Exception(u"the plug-in has no method " + method);
}
