#pragma once

#include "document/score_callback.h"
#include "toolwindows/main_window_callback.h"

class Score;
class StatusBar;

// Says in the status bar what the tool in use does next.
class StatusHelp : public VellomarMainWindowCallback, private ScoreCallback {
public:
    StatusHelp(StatusBar& bar, int pane) : bar_(bar), pane_(pane) {}
    ~StatusHelp() override;

    void ActiveViewChanged(ScoreView* view) override;
    void ToolChanged(const Tool& tool) override;

private:
    void ScoreChanged(const EditContext&) override { Update(); }
    void Update();

    StatusBar& bar_;
    const int pane_;
    const Tool* tool_ = nullptr;
    Score* score_ = nullptr;
};
