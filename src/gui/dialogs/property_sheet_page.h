#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <vector>

class GuiPropertySheet;

// A page of a property sheet: a dialog from a template with the option "child". Its window is made
// when the page is first shown, and goes with the sheet.
class PropertySheetPage : public GuiDialog {
public:
    PropertySheetPage(const ResId& dialogTemplate, GuiPropertySheet* sheet, const String& title);

    const String& GetTitle() const { return title_; }
    GuiPropertySheet* GetSheet() const { return sheet_; }
    bool IsCreated() const { return GetHandle() != nullptr; }
    void CreateAt(int x, int y, int width, int height); // hidden
    SIZE GetTemplateSize() const;                       // in dialog units; 0 without a template

    virtual void Activate() {} // it has become the current page
    virtual bool Deactivate() { return true; }
    // Stores the values. False, after telling the user what is wrong: the sheet stays open.
    virtual bool Apply() { return true; }
    void Cancel() override {}
    // At the end of a wizard's step to this page; the first only of a step forward.
    virtual void ArrivedByNext() {}
    virtual bool AfterMove() { return true; }

private:
    const ResId template_;
    GuiPropertySheet* const sheet_;
    const String title_;
};

// A page of a wizard, which the user may have to complete before it can be left.
class WizardPropertySheetPage : public PropertySheetPage {
public:
    using PropertySheetPage::PropertySheetPage;

    virtual bool CanGoNext() { return true; }
    virtual bool CanGoBack() { return true; }
    virtual bool Query() { return true; } // what the wizard's QueryCurrentPage answers
    virtual bool CanFinish() { return true; }
};

using PropertySheetPageList = std::vector<PropertySheetPage*>;
