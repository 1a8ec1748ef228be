#pragma once

#include "app/files/recent_files.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuiComboBox;
class ImageStaticControl;

// What to begin with: offered when the editor starts without a score. It only asks; whoever shows
// it does what was chosen.
class QuickStartDialog : public GuiDialog, public ComboBoxCallback {
public:
    enum class Action { None, OpenRecent, Open, NewScore, OpenMIDIFile, Scan, Worksheet, HelpPage };

    // `nextTip` goes on by one.
    QuickStartDialog(GuiWindow* parent, const RecentFiles& recentFiles, bool isShownAtStart,
                     uint32_t& nextTip);
    ~QuickStartDialog() override;

    Action GetAction() const { return action_; }
    int GetRecentIndex() const { return recentIndex_; }
    const String& GetHelpPage() const { return helpPage_; } // its name, without extension
    bool IsShownAtStart() const { return isShownAtStart_; } // also after Cancel

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void ShowPicture();
    void ListRecentFiles();
    void ListHelpPages();
    void EnableChoices();
    int GetCheckedRadio() const;

    const RecentFiles& recentFiles_;
    uint32_t& nextTip_;
    bool isShownAtStart_;
    Action action_ = Action::None;
    int recentIndex_ = 0;
    String helpPage_;
    std::unique_ptr<GuiComboBox> recent_;
    std::unique_ptr<GuiComboBox> helpPages_;
    std::unique_ptr<ImageStaticControl> picture_;
};
