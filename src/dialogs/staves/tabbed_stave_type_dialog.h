/*
 * Declares the page for the tuning of a tablature. Clicks on strings and choices of a pitch reach
 * it through two callback interfaces, and both act on the string whose index is kept here.
 */
#pragma once

#include "dialogs/controls/tabbed_stave_control.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class PitchCombo;
class StaveTypeDraft;

// The page of a tablature that says how its strings are tuned, and how frets are written.
class TabbedStaveTypeDialog : public PropertySheetPage,
                              public TabbedStaveControlCallback,
                              public ComboBoxCallback {
public:
    // The draft is kept as a reference, so it must outlive the page.
    TabbedStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft);
    ~TabbedStaveTypeDialog() override;

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void TabStringClicked(int string) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void ShowString();
    void SetSpelling(bool usesFlats);
    void TuneString();

    StaveTypeDraft& draft_;
    // Counts from 0; Activate brings it back into range when strings have gone.
    int string_ = 0;
    std::unique_ptr<TabbedStaveControl> strings_;
    std::unique_ptr<PitchCombo> pitch_;
};
