#pragma once

#include "gui/dialogs/property_sheet_page.h"
#include "score/edits/live_playback_editor.h"

#include <memory>
#include <vector>

class IntEditControl;

// Changes how loud recorded notes are.
class VelocityTransformPage : public PropertySheetPage {
public:
    VelocityTransformPage(GuiPropertySheet* sheet, LivePlaybackEditor& editor);
    ~VelocityTransformPage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;
    // OK found a number that no velocity can have: nothing may change yet.
    bool IsRefused() const { return isRefused_; }

private:
    void EnableControls();
    int GetNumber(int control) const;
    void Transform();

    LivePlaybackEditor& editor_;
    LivePlaybackEditor::Velocities found_;
    std::vector<std::unique_ptr<IntEditControl>> fields_;
    bool isRefused_ = false;
};
