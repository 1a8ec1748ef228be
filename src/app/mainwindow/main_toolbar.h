#pragma once

#include "app/mainwindow/main_window_callback.h"
#include "document/score_callback.h"
#include "gui/toolbar/gui_toolbar.h"

class Score;
class VellomarMainWindow;

// The row of buttons under the menu bar. It follows the score in front: buttons that would do
// nothing are grey, and what is on is pressed.
class MainToolbar : public GuiToolbar, public VellomarMainWindowCallback, private ScoreCallback {
public:
    static constexpr int kCommand = 26; // shows and hides it

    explicit MainToolbar(VellomarMainWindow& window);
    ~MainToolbar() override;

    void Update();

    void ActiveViewChanged(ScoreView* view) override;
    void ViewPartChanged(ScoreView&) override { Update(); }
    void CommandSetChanged(const VellomarCommandSet&) override { Update(); }

private:
    void ScoreChanged(const EditContext&) override { Update(); }
    void PartsChanged() override { Update(); }

    VellomarMainWindow& window_;
    Score* score_ = nullptr; // that it listens to
};
