#pragma once

#include "app/preferences/preferences_page.h"

#include <memory>

class SrControl;

// What the mouse does in scores.
class PreferencesDialogMouse : public PreferencesPage {
public:
    PreferencesDialogMouse(GuiPropertySheet* sheet, VellomarMainWindow& window);
    ~PreferencesDialogMouse() override;

    void BuildControls() override;
    bool Apply() override;

private:
    std::unique_ptr<SrControl> snap_;
    int shownSnap_ = 0;
};
