#pragma once

#include "interpreter/script_members.h"
#include "plugins/plugin.h"

// A plug-in in the editor's own language. Scripts reach it by its name, as a global object; its
// method "Initialize" runs when it is loaded, and mostly puts another one into the Plug-ins menu.
class ScriptPlugin : public Plugin, public ScriptMembers {
public:
    // Without members it has none.
    ScriptPlugin(PluginListOwner& owner, const ComponentName& name, const FileName& file,
                 std::unique_ptr<TreeNode> members);
    ~ScriptPlugin() override;

    // The members that a new plug-in begins with. Without a menu text it doesn't stand in the menu.
    static std::unique_ptr<TreeNode> MakeNewMembers(const String& name, const String* menuText);
    // Scripts know something else by that name, which is no plug-in.
    static bool IsNameTaken(const String& name);

    using Plugin::GetName;
    // Empty until the plug-in stands in the menu.
    const String& GetMenuText() const { return menuText_; }

    // Writes these members to its file, and takes them over. False: nothing has changed.
    bool Save(const TreeNode& members);

    // Runs a method from the outside, as a run of its own. False when there is none of that name.
    // Throws skParseException and skRuntimeException.
    bool Run(const String& method);

    bool IsDllPlugin() const override { return false; }
    bool Initialise() override;
    bool Terminate(bool force) override;
    bool RunCommand(int commandId, bool fromToolbarPopup) override;

    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;

private:
    void AddToMenu(const String& text, const String& method);
    void RemoveFromMenu();

    bool isInMenu_ = false;
    String menuText_;
    String runMethod_;
};
