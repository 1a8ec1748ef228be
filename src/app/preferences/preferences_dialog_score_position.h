#pragma once

#include "app/preferences/preferences_page.h"

#include <memory>

class ZoomComboBox;

// Where scores are shown while they are written, and while they play.
class PreferencesDialogScorePosition : public PreferencesPage {
public:
    PreferencesDialogScorePosition(GuiPropertySheet* sheet, Preferences& preferences);
    ~PreferencesDialogScorePosition() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EnableControls();

    std::unique_ptr<ZoomComboBox> zoom_;
};
