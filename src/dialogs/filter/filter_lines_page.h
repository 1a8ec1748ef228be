/*
 * Page of the filter dialog for lines, with a list of styles for staves and one for systems that
 * share a single choice through the list callback.
 */
#pragma once

#include "dialogs/filter/filter_page.h"
#include "gui/controls/list_view_control_callback.h"

class LineStyleListControl;

class FilterLinesPage : public FilterPage, public ListViewControlCallback {
public:
    FilterLinesPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings);
    /* Defined where LineStyleListControl is complete, which unique_ptr needs to delete the lists. */
    ~FilterLinesPage() override;

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;
    void Reset() override;

private:
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void EnableControls();

    std::unique_ptr<LineStyleListControl> staffLines_;
    std::unique_ptr<LineStyleListControl> systemLines_;
};
