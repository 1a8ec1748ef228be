#pragma once

#include "plugins/scripted_dialog.h"

class DialogEditorControl;
class DialogPaletteControl;
class GuiMenu;

// Where a plug-in's dialog is designed: the window looks as the dialog will, its controls can be
// moved, sized and ordered, and new ones come from a palette beside it. The right mouse button has
// the commands.
class ScriptedDialogEditor : public ScriptedDialog {
public:
    // The node gets a title, a place and a size if it has none, and the rest when the user saves.
    ScriptedDialogEditor(GuiWindow* parent, TreeNode& dialog);
    ~ScriptedDialogEditor() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnSize(int width, int height) override;
    void OnContextMenu(int x, int y) override;

protected:
    void CreateControl(const String& kind, const String& title, const RECT& place, int index,
                       const TreeNode& control) override;

private:
    struct ControlKind;
    // What the surface and the palette know a control by.
    struct ControlData {
        const ControlKind* kind;
        TreeNode* node; // in the description; null: it came from the palette
    };
    static const ControlKind kKinds[];

    static DWORD StyleOf(const ControlKind& kind, const TreeNode& control);
    void MakePalette();
    TreeNode& GetControls() const;
    ControlData* AddData(const ControlKind& kind, TreeNode* node);
    // With its present place; made now for one from the palette.
    TreeNode& StoreControl(int item);
    void StoreWindow();
    void ShowMenu(GuiMenu& menu);

    void EditControlProperties();
    void EditDialogProperties();
    void DeleteControl();
    void Save();

    TreeNode& dialog_;
    std::vector<std::unique_ptr<ControlData>> data_;
    std::vector<const TreeNode*> withoutRoom_; // more controls than the surface takes
    std::unique_ptr<DialogEditorControl> surface_;
    std::unique_ptr<DialogPaletteControl> palette_;
    std::unique_ptr<GuiMenu> controlMenu_;
    std::unique_ptr<GuiMenu> dialogMenu_;
};
