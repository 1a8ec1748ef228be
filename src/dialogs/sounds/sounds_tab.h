#pragma once

#include "gui/controls/list_box_callback.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class GuiListBox;
class SoundSetDialog;
class SoundsListControl;

// The page of a sound set with its sounds and the groups that they are listed in.
class SoundsTab : public PropertySheetPage, public ListViewControlCallback, public ListBoxCallback {
public:
    explicit SoundsTab(SoundSetDialog& dialog);
    ~SoundsTab() override;

    void Fill();        // from the set
    bool EndCellEdit(); // false: it was refused

    void BuildControls() override;
    void Activate() override { UpdateButtons(); }
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnListViewSelectionChanged(ListViewControl*) override { UpdateButtons(); }
    void OnListSelectionChanged(GuiListBox*) override { UpdateButtons(); }
    void UpdateButtons();

    void AddSound();
    void DeleteSounds();
    void TestSound();
    void AddGroup();
    void DeleteGroups();
    void MoveSoundsToGroup();
    void StoreFirstProgram();

    SoundSetDialog& dialog_;
    std::unique_ptr<SoundsListControl> sounds_;
    std::unique_ptr<GuiListBox> groups_;
};
