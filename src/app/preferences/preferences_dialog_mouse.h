#pragma once

#include "app/preferences/preferences_page.h"

#include <memory>

class ScoreView;
class SrControl;

// What the mouse does in scores.
class PreferencesDialogMouse : public PreferencesPage {
public:
    PreferencesDialogMouse(GuiPropertySheet* sheet, Preferences& preferences,
                           const ScoreView* view);
    ~PreferencesDialogMouse() override;

    void BuildControls() override;
    bool Apply() override;

private:
    std::unique_ptr<SrControl> snap_;
    int shownSnap_ = 0;
    const ScoreView* view_;
};
