#pragma once

class ScoreView;
class Tool;
class VellomarCommandSet;

// Follows the main window: its menu, toolbar and tool windows. They join with AddObserver and leave
// before they go.
class VellomarMainWindowCallback {
public:
    virtual void ActiveViewChanged(ScoreView*) {} // null: no score is open
    virtual void ViewPartChanged(ScoreView&) {}
    virtual void ViewMoved(ScoreView&) {} // or shows its score larger or smaller
    virtual void ToolChanged(const Tool&) {}
    virtual void CommandSetChanged(const VellomarCommandSet&) {}

protected:
    ~VellomarMainWindowCallback() = default;
};
