#pragma once

#include "gui/dialogs/dialog_layout.h"
#include "gui/dialogs/modeless_dialog.h"

#include <memory>
#include <optional>

class CodeField;

class PluginTraceDialogCallback {
public:
    virtual void TraceDialogClosed() = 0;

protected:
    ~PluginTraceDialogCallback() = default;
};

// Shows what running plug-ins trace, and has them tell every call.
class PluginTraceDialog : public ModelessDialog {
public:
    PluginTraceDialog(PluginTraceDialogCallback& owner, GuiWindow* parent);
    ~PluginTraceDialog() override;

    void Append(const String& text); // shows while the plug-in goes on

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnSize(int width, int height) override;

private:
    void ShowWaiting();

    PluginTraceDialogCallback& owner_;
    std::unique_ptr<CodeField> text_;
    std::optional<DialogLayout> layout_;
    String waiting_;
};
