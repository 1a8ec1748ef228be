#pragma once

#include "app/preferences/preferences_page.h"

#include <memory>

class GuiComboBox;
class GuiTrackBar;
class MaskedComboBox;
class NotAgainMessages;

// The start, undo, units, pictures and messages.
class PreferencesDialogOther : public PreferencesPage {
public:
    PreferencesDialogOther(GuiPropertySheet* sheet, Preferences& preferences,
                           NotAgainMessages& messages);
    ~PreferencesDialogOther() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void ShowMessagesAgain();

    std::unique_ptr<GuiTrackBar> undo_;
    int shownUndo_ = 0;
    std::unique_ptr<GuiComboBox> propertiesUnits_;
    std::unique_ptr<MaskedComboBox> resolution_;
    NotAgainMessages& messages_;
};
