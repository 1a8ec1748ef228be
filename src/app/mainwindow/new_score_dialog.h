#pragma once

#include "components/vellomar_component_manager.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

class GuiListBox;

// Makes a new score: on which manuscript paper, and what it is called.
class NewScoreDialog : public GuiDialog, public ListBoxCallback {
public:
    // `paper` is what is selected at first.
    NewScoreDialog(GuiWindow* parent, const String& paper);
    ~NewScoreDialog() override;

    const String& GetPaper() const { return paper_; }
    std::unique_ptr<Score> TakeScore(); // null when the paper could not be read

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListDoubleClicked(GuiListBox*) override { Accept(); }

private:
    void Accept();

    VellomarComponentManager papers_{ComponentKind::ManuscriptPaper};
    std::unique_ptr<GuiListBox> list_;
    String paper_;
    std::unique_ptr<Score> score_;
};
