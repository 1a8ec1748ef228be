#pragma once

#include "components/vellomar_component_manager.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuiListBox;
class MIDIDeviceType;
class MIDISetupHost;

// The sound sets that there are: those of the user can be edited and deleted, of the others he can
// make copies.
class EditSoundSetsDialog : public GuiDialog, public ListBoxCallback {
public:
    EditSoundSetsDialog(GuiWindow* parent, NotAgainMessages& messages, MIDISetupHost& host);
    ~EditSoundSetsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnListSelectionChanged(GuiListBox*) override { UpdateButtons(); }
    void OnListDoubleClicked(GuiListBox*) override { EditSet(); }

    void ListSets(int selected);
    void UpdateButtons();
    MIDIDeviceType* GetSelectedSet() const; // null without one
    MIDIDeviceType* MakeCopyOf(const MIDIDeviceType& set);
    void CopySet();
    void EditSet();
    void DeleteSet();

    NotAgainMessages& messages_;
    MIDISetupHost& host_;
    VellomarComponentManager files_;
    std::unique_ptr<GuiListBox> list_;
};
