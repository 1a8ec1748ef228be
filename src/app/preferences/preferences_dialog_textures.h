/*
 * Declares the page that tries out a ColourScheme on the main window: one copy is changed and
 * shown, another is kept to go back to.
 */
#pragma once

#include "app/mainwindow/colour_scheme.h"
#include "app/preferences/preferences_page.h"
#include "gui/controls/combo_box_callback.h"

#include <array>
#include <memory>

class GuiComboBox;
class VellomarMainWindow;

// How papers look, and the desk below them. All scores show it at once.
class PreferencesDialogTextures : public PreferencesPage, public ComboBoxCallback {
public:
    PreferencesDialogTextures(GuiPropertySheet* sheet, VellomarMainWindow& window);
    ~PreferencesDialogTextures() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void Cancel() override;

private:
    void ChooseColour(int surface);
    void ShowScheme();

    // The areas before Dialog number the surfaces, so a new one there needs a pair in kControls
    // too.
    static constexpr int kSurfaces = ColourScheme::Dialog; // those before it

    VellomarMainWindow& window_;
    // Has to be declared before scheme_, which is initialised from it.
    const ColourScheme atStart_;
    ColourScheme scheme_;
    std::array<std::unique_ptr<GuiComboBox>, kSurfaces> textures_;
};
