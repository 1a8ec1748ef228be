#pragma once

#include "document/score_callback.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/toolbar/gui_toolbar.h"
#include "toolwindows/main_window_callback.h"

class Score;
class ZoomComboBox;
class VellomarMainWindow;

// The row of buttons under the menu bar. It follows the score in front: buttons that would do
// nothing are grey, and what is on is pressed.
class MainToolbar : public GuiToolbar,
                    public VellomarMainWindowCallback,
                    private ScoreCallback,
                    private ComboBoxCallback {
public:
    explicit MainToolbar(VellomarMainWindow& window);
    ~MainToolbar() override;

    void Update();

    void ActiveViewChanged(ScoreView* view) override;
    void ViewPartChanged(ScoreView&) override;
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void ToolWindowShown(int command, bool isShown) override;
    // The tool windows that were out of the way are back.
    void PlaybackFinished(ScoreView&) override { Update(); }
    void CommandSetChanged(const VellomarCommandSet&) override;

private:
    void ScoreChanged(const EditContext&) override { Update(); }
    void PartsChanged() override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnComboLostFocus(GuiComboBox* combo) override;
    void OnComboEnter(GuiComboBox* combo) override;
    void OnComboClosedUp(GuiComboBox* combo) override;

    void ShowKeys();
    void ListParts();
    void ApplyZoom();

    VellomarMainWindow& window_;
    std::unique_ptr<ZoomComboBox> zoom_;
    std::unique_ptr<GuiComboBox> parts_; // the full score first
    std::vector<int32_t> partIds_;       // by their places in it
    Score* score_ = nullptr;             // that it listens to
};
