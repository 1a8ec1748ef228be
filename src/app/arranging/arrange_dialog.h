#pragma once

#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class ArrangeStyleList;
class GuiListBox;
struct ArrangeStyle;

// Lets the user choose the style to arrange in, or change the styles. The chosen one is the current
// one of the list afterwards.
class ArrangeDialog : public GuiDialog, public ListBoxCallback {
public:
    enum class Mode { Choose, Edit };
    ArrangeDialog(GuiWindow* parent, ArrangeStyleList& styles, Mode mode);
    ~ArrangeDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;

private:
    ArrangeStyle* GetSelected() const; // null: none
    void ShowStyles();
    void Edit();
    void MakeNew();
    void Delete();

    ArrangeStyleList& styles_;
    const Mode mode_;
    std::unique_ptr<GuiListBox> list_;
};
