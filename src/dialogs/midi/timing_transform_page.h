#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>
#include <vector>

class IntEditControl;
class LivePlaybackEditor;
class VelocityTransformPage;

// Changes when recorded notes begin and how long they sound.
class TimingTransformPage : public PropertySheetPage {
public:
    // The sheet applies all its pages, even after the one for velocities refused.
    TimingTransformPage(GuiPropertySheet* sheet, LivePlaybackEditor& editor,
                        const VelocityTransformPage& velocities);
    ~TimingTransformPage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EnableControls();

    LivePlaybackEditor& editor_;
    const VelocityTransformPage& velocities_;
    std::vector<std::unique_ptr<IntEditControl>> fields_;
};
