#pragma once

#include "gui/dialogs/dialog_layout.h"
#include "plugins/editor/plugin_member_dialog.h"

#include <optional>

class CodeField;

// Edits a method of a plug-in: its name, its parameters and its text.
class PluginMethodDialog : public PluginMemberDialog {
public:
    // The line, from 0, is selected at first.
    PluginMethodDialog(EditPluginDialog& owner, TreeNode& members, const String& name, int line);
    ~PluginMethodDialog() override;

    bool IsChanged() const override;
    bool Store() override;
    bool ShowMethod(const String& name, int line) override;

    bool OnInitDialog() override;
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnSize(int width, int height) override;
    void OnExitSizeMove() override;

private:
    String ComposeText() const;
    bool IsRenamed() const;
    void CheckSyntax();
    void MoveToLastPlace();

    static RECT lastPlace; // where the user has put one last; empty at first

    const int line_;
    String shownText_; // as it would be stored
    std::unique_ptr<CodeField> body_;
    std::optional<DialogLayout> layout_;
};
