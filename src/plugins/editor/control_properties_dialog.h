/*
 * Declares the property dialogs for the controls of a plug-in's dialog. Callers go through Make,
 * which returns the class that fits the control. The subclasses override BuildControls and
 * StoreValues, and leave OnCommand to the base class.
 */
#pragma once

#include "core/resources/resource_number.h"
#include "plugins/editor/dialog_editor_properties_dialog.h"

// What a control of a plug-in's dialog shows and does.
class ControlPropertiesDialog : public DialogEditorPropertiesDialog {
public:
    // The template is a parameter so that a subclass can pass its own, which must contain the
    // common controls too.
    ControlPropertiesDialog(GuiWindow* parent, TreeNode& control,
                            const ResId& dialogTemplate = ResId(210_dialog));

    // With what its kind has beside that.
    static std::unique_ptr<ControlPropertiesDialog> Make(GuiWindow* parent, TreeNode& control);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

protected:
    void StoreValues() override;

private:
    // Keeps the two answers enabled or disabled in step with the ending's check box.
    void ShowEnding();
};

class ButtonPropertiesDialog : public ControlPropertiesDialog {
public:
    ButtonPropertiesDialog(GuiWindow* parent, TreeNode& control);
    void BuildControls() override;

protected:
    void StoreValues() override;
};

// Serves both ListBox and ComboBox.
class ListPropertiesDialog : public ControlPropertiesDialog {
public:
    ListPropertiesDialog(GuiWindow* parent, TreeNode& control);
    void BuildControls() override;

protected:
    void StoreValues() override;
};

class RadioPropertiesDialog : public ControlPropertiesDialog {
public:
    RadioPropertiesDialog(GuiWindow* parent, TreeNode& control);
    void BuildControls() override;

protected:
    void StoreValues() override;
};

class TextPropertiesDialog : public ControlPropertiesDialog {
public:
    TextPropertiesDialog(GuiWindow* parent, TreeNode& control);
    void BuildControls() override;

protected:
    void StoreValues() override;
};
