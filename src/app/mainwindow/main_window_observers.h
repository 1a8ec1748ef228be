#pragma once

#include "app/mainwindow/main_window_callback.h"

#include <vector>

// Tells all who follow the main window, in the order in which they joined.
class MainWindowObservers : public VellomarMainWindowCallback {
public:
    void Add(VellomarMainWindowCallback& observer) { observers_.push_back(&observer); }
    void Remove(VellomarMainWindowCallback& observer) { std::erase(observers_, &observer); }

    void ActiveViewChanged(ScoreView* view) override {
        for (auto* const each : observers_)
            each->ActiveViewChanged(view);
    }
    void ViewPartChanged(ScoreView& view) override {
        for (auto* const each : observers_)
            each->ViewPartChanged(view);
    }
    void ViewMoved(ScoreView& view) override {
        for (auto* const each : observers_)
            each->ViewMoved(view);
    }
    void ToolChanged(const Tool& tool) override {
        for (auto* const each : observers_)
            each->ToolChanged(tool);
    }
    void CommandSetChanged(const VellomarCommandSet& set) override {
        for (auto* const each : observers_)
            each->CommandSetChanged(set);
    }

private:
    std::vector<VellomarMainWindowCallback*> observers_;
};
