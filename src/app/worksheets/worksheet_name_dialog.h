#pragma once

#include "gui/dialogs/gui_dialog.h"

// Asks for the name of a category, or for another name of a category or file.
class WorksheetNameDialog : public GuiDialog {
public:
    enum class Purpose { AddCategory, Rename, RenameFile };
    WorksheetNameDialog(GuiWindow* parent, Purpose purpose, const String& name = String());

    const String& GetName() const { return name_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    int FindFault() const; // a text; 0: none

    const Purpose purpose_;
    String name_;
};

// Lists of worksheets can't hold others.
bool NameHasNoQuote(const String& name);
// No < > : " / \ | ? *
bool IsNameForFile(const String& name);
