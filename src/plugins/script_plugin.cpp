/*
 * Makes a script work as a plug-in: its tree of members supplies the methods, and a global of its
 * name stands for it in the interpreter. Initialise runs the script's Initialize, whose call of
 * AddToPluginsMenu arrives in CallMethod and leaves a menu item and the method to run. RunCommand
 * later runs that method when the command number is its own.
 */
#include "plugins/script_plugin.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "gui/menus/menu_text.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"
#include "plugins/plugin_list_owner.h"
#include "plugins/plugin_run.h"
#include "texts/plugins.h"

namespace {

const String kInitialize = u"Initialize"_s;
const String kAddToPluginsMenu = u"AddToPluginsMenu"_s;

// As a text of the language, with its quotation marks.
String Quote(const String& text) {
    String quoted = u"'"_s;
    for (const WChar unit : text) {
        // It's becomes 'It\'s'. Without the backslash the inner mark would end the text early.
        if (unit == u'\'' || unit == u'\\') quoted += u'\\';
        quoted += unit;
    }
    return quoted + u'\'';
}

} // namespace

ScriptPlugin::ScriptPlugin(PluginListOwner& owner, const ComponentName& name, const FileName& file,
                           std::unique_ptr<TreeNode> members)
    : Plugin(owner, name, file),
      ScriptMembers(name.ToPathText(),
                    members ? std::move(members) : std::make_unique<TreeNode>()) {
    // The interpreter gets a pointer to this object, so the destructor has to take the global out
    // again.
    if (!IsNameTaken(GetName()))
        skInterpreter::GetCurrent()->SetGlobal(GetName(), skRValue::Borrow(this));
}

ScriptPlugin::~ScriptPlugin() {
    // Needed here as well, since a forced TerminateAll destroys plug-ins without calling
    // Terminate.
    RemoveFromMenu();
    skInterpreter& interpreter = *skInterpreter::GetCurrent();
    skRValue known; // another plug-in may have taken the name since
    if (interpreter.GetGlobal(GetName(), known) && known.GetObject() == this)
        interpreter.RemoveGlobal(GetName());
}

bool ScriptPlugin::IsNameTaken(const String& name) {
    skRValue value;
    // A global that is another script plug-in does not count as taken, so the newer one replaces
    // it.
    return skInterpreter::GetCurrent()->GetGlobal(name, value) &&
           !dynamic_cast<const ScriptPlugin*>(value.GetObject());
}

std::unique_ptr<TreeNode> ScriptPlugin::MakeNewMembers(const String& name, const String* menuText) {
    auto members = std::make_unique<TreeNode>(name);
    // The menu text Say gives AddToPluginsMenu('Say','Run'); without one, Initialize does nothing.
    const String start = menuText ? u"AddToPluginsMenu(" + Quote(*menuText) + u",'Run')" : String();
    members->AddChild(kInitialize, u"(){ " + start + u"; }");
    members->AddChild(u"Run"_s, u"(){ Vellomar.MessageBox(" + Quote(name) + u");}");
    return members;
}

bool ScriptPlugin::Save(const TreeNode& members) {
    VellomarComponentManager& components = GetOwner().GetPluginComponents();
    if (!components.SaveComponentTree(GetComponentName(), members, TreeNodeForm::Text8))
        return false;
    SetFile(components.GetFile(GetComponentName()).GetPathString()); // it may be the user's now
    // The caller may pass this plug-in's own tree, which is already in place and needs no copy.
    if (&members != &GetTree()) SetTree(std::make_unique<TreeNode>(members));
    return true;
}

// --- Runs ---

bool ScriptPlugin::Run(const String& method) {
    // Tested before the run starts, so a missing method leaves no step to undo.
    if (!GetTree().FindChild(method)) return false;
    const PluginRun run(GetOwner(), menuText_.IsNotEmpty() ? FromMenuText(menuText_) : GetName());
    skRValue result;
    return CallMethod(method, {}, result);
}

bool ScriptPlugin::Initialise() {
    // The answer is ignored, because a script may do without Initialize.
    Run(kInitialize);
    return true;
}

bool ScriptPlugin::Terminate(bool) {
    RemoveFromMenu();
    return true;
}

bool ScriptPlugin::RunCommand(int commandId, bool) {
    // False lets the list ask the next plug-in.
    if (!isInMenu_ || commandId != GetCommandId()) return false;
    if (!Run(runMethod_))
        GetOwner().ShowMessage(String(ResId(Texts::PluginLacksMethod), GetName(), runMethod_));
    return true;
}

bool ScriptPlugin::CallMethod(const String& name, const skRValueArray& arguments,
                              skRValue& result) {
    // Built in only for exactly two arguments, and only if the script has no method of that name
    // itself.
    if (name != kAddToPluginsMenu || arguments.Count() != 2 || GetTree().FindChild(name))
        return ScriptMembers::CallMethod(name, arguments, result);
    AddToMenu(arguments[0].ToString(), arguments[1].ToString());
    return true;
}

// --- The menu ---

void ScriptPlugin::AddToMenu(const String& text, const String& method) {
    // One item for each plug-in: a second call changes nothing.
    if (isInMenu_ || text == kAddToPluginsMenu) return;
    isInMenu_ = true;
    menuText_ = text;
    runMethod_ = method;
    GetOwner().AddToPluginsMenu(GetCommandId(), menuText_, GetCategories());
}

void ScriptPlugin::RemoveFromMenu() {
    // Makes a second call harmless, as when the destructor follows Terminate.
    if (!isInMenu_) return;
    isInMenu_ = false;
    GetOwner().RemoveFromPluginsMenu(GetCommandId(), GetCategories());
}
