#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>
#include <vector>

class IntEditControl;
class LivePlaybackEditor;

// Changes when recorded notes begin and how long they sound.
class TimingTransformPage : public PropertySheetPage {
public:
    TimingTransformPage(GuiPropertySheet* sheet, LivePlaybackEditor& editor);
    ~TimingTransformPage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EnableControls();

    LivePlaybackEditor& editor_;
    std::vector<std::unique_ptr<IntEditControl>> fields_;
};
