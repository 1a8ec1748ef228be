#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class GuiComboBox;
class IntEditControl;
class MaskedEditControl;
struct PlaybackPreferences;
struct RenotationOptions;

// How a MIDI keyboard is recorded while the score plays.
class FlexitimePage : public PropertySheetPage {
public:
    // Whether the program or the devices say when notes were played.
    FlexitimePage(GuiPropertySheet* sheet, RenotationOptions& options,
                  PlaybackPreferences& preferences, bool& usesOwnTimes);
    ~FlexitimePage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EnableControls();

    RenotationOptions& options_;
    PlaybackPreferences& preferences_; // of the click
    bool& usesOwnTimes_;
    std::unique_ptr<GuiComboBox> flexibility_;
    std::unique_ptr<IntEditControl> bars_;
    std::unique_ptr<MaskedEditControl> countIn_;
};
