#pragma once

#include "gui/key_code.h"
#include "score/housestyle/style_id.h"

#include <memory>
#include <vector>

class TreeNode;

// What a shortcut set says about one command: the keys that run it, and whether it can be run at
// all. Commands of the style categories create an object in one style of the score; the set binds
// them to styles as the scores in use have them.
class CommandState {
public:
    explicit CommandState(int command);
    // Null for a number that is no command, and for a plug-in that isn't loaded. Old sets name
    // styles by number, or not at all.
    static std::unique_ptr<CommandState> Read(const TreeNode& node, int version);
    static bool IsOfPlugin(const TreeNode& node);
    std::unique_ptr<TreeNode> ToTreeNode() const;
    bool IsWorthSaving() const;

    int GetCommand() const { return command_; }
    int GetCategory() const;
    int GetCommandId() const;
    String GetName() const;

    const std::vector<KeyCode>& GetHotKeys() const { return hotKeys_; }
    bool HasHotKey(KeyCode key) const;
    void AddHotKey(KeyCode key); // no key twice
    void RemoveHotKey(KeyCode key);

    // Some commands can never be switched off: without them nobody could switch others on again.
    bool CanBeDisabled() const;
    bool IsEnabled() const { return isEnabled_ || !CanBeDisabled(); }
    void SetEnabled(bool on);

    // Styles.
    bool HasStyle() const; // whether the command is of a style category
    const StyleId& GetStyleId() const { return styleId_; }
    const String& GetStyleName() const { return styleName_; }
    void SetStyleName(const String& name) { styleName_ = name; }
    // Compulsory: the style is built in, and the command stays with it.
    void BindStyle(const StyleId& id, bool isCompulsory);
    // Many commands are in menus under the name of one style. False for the others.
    bool BindBuiltInStyle();
    // Not bound for good, and the user has given it no meaning yet.
    bool IsFreeForStyles() const;

private:
    void ReadHotKeys(const TreeNode& node);

    int command_;
    bool isEnabled_ = true;
    bool isCompulsoryStyle_ = false;
    StyleId styleId_;
    String styleName_;
    std::vector<KeyCode> hotKeys_; // the first one is shown in menus
};
