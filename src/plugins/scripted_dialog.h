#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "interpreter/sk_rvalue.h"

#include <exception>
#include <memory>
#include <optional>
#include <vector>

class TreeNode;

// A dialog that a plug-in describes as data. Its controls show variables of the plug-in. Whenever
// the user changes one, all variables take what the controls hold; then the control's method runs,
// and the dialog ends if the control says so.
class ScriptedDialog : public GuiDialog,
                       public ListBoxCallback,
                       public ComboBoxCallback,
                       public EditControlCallback {
public:
    // The plug-in has the variables and the methods.
    ScriptedDialog(GuiWindow* parent, const TreeNode& description, skExecutable* plugin);
    ~ScriptedDialog() override;

    // Throws what a method threw: that ends the dialog.
    bool DoModal() override;

    bool OnInitDialog() override;
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* box) override;
    void EditChanged(EditControl* edit) override;

protected:
    // For designing one: it has no plug-in.
    ScriptedDialog(GuiWindow* parent, const TreeNode& description, const ResId& dialogTemplate);

    // A copy of its own: methods may change the plug-in's meanwhile.
    TreeNode& GetDescription() const { return *description_; }
    // `place` is in pixels, `index` the control's position in the description.
    virtual void CreateControl(const String& kind, const String& title, const RECT& place,
                               int index, const TreeNode& control);
    RECT GetControlRect(const TreeNode& control, bool toPixels) const;

private:
    enum class Kind { CheckBox, RadioButton, Button, Text, Edit, ListBox, ComboBox };
    struct Control {
        Kind kind;
        std::unique_ptr<GuiControlWindow> window; // null for a kind that nobody knows
    };
    static constexpr int kNoKind = -1;
    static int FindKind(const String& name);

    std::unique_ptr<GuiControlWindow> MakeWindow(Kind kind, const String& title, const RECT& place,
                                                 int id, const TreeNode& control);
    std::optional<skRValue> ReadVariable(const String& name) const;
    std::vector<String> ReadItems(const TreeNode& control) const;
    void ShowValue(const Control& control, const skRValue& value) const;
    skRValue ReadValue(const Control& control) const;
    void ArrangeForKeyboard();

    void UseControl(int index);
    void RunAction(const TreeNode& control);
    void StoreValues() const;

    const std::unique_ptr<TreeNode> description_;
    const skRValue plugin_;
    std::vector<Control> controls_;
    bool isBuilt_ = false;
    bool hasFocusedControl_ = false;
    bool isInAction_ = false;
    int waiting_ = -1; // the control that was last used while a method ran
    std::exception_ptr error_;
};
