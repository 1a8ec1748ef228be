#pragma once

#include "app/preferences/preferences_page.h"
#include "gui/controls/combo_box_callback.h"

#include <memory>

class GuiComboBox;
class ZoomComboBox;
class VellomarMainWindow;

// How scores open, where and how often they are saved, and what is printed below them.
class PreferencesDialogFiles : public PreferencesPage {
public:
    PreferencesDialogFiles(GuiPropertySheet* sheet, VellomarMainWindow& window);
    ~PreferencesDialogFiles() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void ShowFooter();
    void StoreFooter();
    void ShowDefaultZoom();
    void EnableControls();
    void ChooseFolder();

    VellomarMainWindow& window_;
    std::unique_ptr<ZoomComboBox> zoom_;
    std::unique_ptr<GuiComboBox> dates_;
};
