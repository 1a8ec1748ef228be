/*
 * Declares a page for the rest settings with two owned controls; SrControl is only
 * forward-declared here, so the destructor must be defined where that type is complete.
 */
#pragma once

#include "dialogs/filter/filter_page.h"

class SrControl;

class FilterRestsPage : public FilterPage {
public:
    FilterRestsPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings);
    ~FilterRestsPage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;
    void Reset() override;

private:
    void Show(const FilterSettings::Rests& rests);
    void EnableControls();

    std::unique_ptr<SrControl> shortest_;
    std::unique_ptr<SrControl> longest_;
};
