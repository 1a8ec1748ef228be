/*
 * Declares a page that owns the category list and gets its events: selection and double clicks as
 * a list box callback, path changes as a category callback.
 */
#pragma once

#include "app/worksheets/worksheet_category_list_box.h"
#include "app/worksheets/worksheet_wizard_page.h"
#include "gui/controls/list_box_callback.h"

// Goes through the categories, which show how many of their worksheets match what is searched for.
class WorksheetWizardNarrowSearchPage : public WorksheetWizardPage,
                                        public ListBoxCallback,
                                        public WorksheetCategoryListBoxCallback {
public:
    explicit WorksheetWizardNarrowSearchPage(WorksheetExerciseWizard& wizard);
    ~WorksheetWizardNarrowSearchPage() override;

    bool IsOnWay() const override;
    void BuildControls() override;
    void Activate() override;
    bool AfterMove() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;
    void PathChanged(const String& path) override;
    // True only when the selected category holds files or the search is by name; otherwise it
    // opens the selected category.
    bool CanGoNext() override;
    // Climbs a level and returns false unless already at the top.
    bool CanGoBack() override;

private:
    void ShowState();
    void Search();

    std::unique_ptr<WorksheetCategoryListBox> categories_;
};
