/*
 * Declares a page for words and text styles; the list box holds only names, and ids_ gives the
 * style for the row with the same index.
 */
#pragma once

#include "dialogs/filter/filter_page.h"

class GuiListBox;

class FilterTextPage : public FilterPage {
public:
    FilterTextPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings);
    ~FilterTextPage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;
    void Reset() override;

private:
    void Select(const std::vector<StyleId>& styles); // none: all

    std::vector<StyleId> ids_; // of the rows
    std::unique_ptr<GuiListBox> styles_;
};
