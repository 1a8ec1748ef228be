#pragma once

#include "gui/gui_control_window.h"

#include <vector>

// A progress bar for any range, also for work in several stages: each takes its share of the bar
// and reports with a range of its own.
class ProgressBarControl : public GuiControlWindow {
public:
    ProgressBarControl(EventWindow* dialog, int id) : GuiControlWindow(dialog, id) {}

    // With stages it starts the next one.
    virtual void SetRange(int minimum, int maximum);
    // Where each but the last ends, in percent.
    virtual void SetStages(const std::vector<int>& ends);
    virtual void Advance(int delta); // nothing beyond the range

    void SetPosition(int position); // within the stage
    using GuiControlWindow::SetPosition;
    void SetBarPosition(int position); // of the whole bar

private:
    bool IsInStage() const { return stage_ >= 0 && stage_ < static_cast<int>(stages_.size()); }

    double scale_ = 1; // of ranges that are too wide for the control
    int minimum_ = 0;
    int maximum_ = 0;
    std::vector<int> stages_; // where each ends, in percent
    int stage_ = -1;
    int stageStart_ = 0; // percent
    int stageMinimum_ = 0;
    int stageMaximum_ = 0;
    int position_ = 0; // in the units of the range that it was given in
};
