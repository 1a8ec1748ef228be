/*
 * A preferences page whose controls act while the user is still choosing. The level of smoothing
 * from the start is kept aside for Cancel.
 */
#pragma once

#include "app/preferences/preferences_page.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/slider_callback.h"

#include <memory>

class GuiComboBox;
class GuiTrackBar;
class VellomarMainWindow;

// How smoothly scores are drawn, and how much shines through the tool windows. Both change at once.
class PreferencesDialogDisplay : public PreferencesPage,
                                 public ComboBoxCallback,
                                 public SliderCallback {
public:
    PreferencesDialogDisplay(GuiPropertySheet* sheet, VellomarMainWindow& window);
    // Defined in the source file, because unique_ptr needs the complete types of the combo box and
    // track bar to delete them.
    ~PreferencesDialogDisplay() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    // Stores while the slider is still moving, so the tool windows follow it.
    void OnSliderMoved(GuiTrackBar*) override { StoreTranslucency(); }
    void OnSliderReleased(GuiTrackBar*) override { StoreTranslucency(); }
    void Cancel() override;

private:
    uint32_t GetLevel() const;
    void SetLevel(uint32_t level);
    void ShowPreset();
    void ShowLevel();
    void StoreTranslucency();
    void EnableTranslucency();

    VellomarMainWindow& window_;
    // Taken when the page is constructed, so it must not be read again later.
    const uint32_t levelAtStart_;
    std::unique_ptr<GuiComboBox> presets_;
    std::unique_ptr<GuiTrackBar> percent_;
};
