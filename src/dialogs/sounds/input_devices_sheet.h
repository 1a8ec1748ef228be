#pragma once

#include "gui/application/gui_timer.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/property_sheet_page.h"
#include "sounds/midi_in_play_callback.h"

#include <memory>

class GuiListBox;
class MIDISetupHost;
class ProgressBarControl;

// The MIDI keyboard that is listened to. Changes hold at once, and what is played there shows.
class InputDevicesSheet : public PropertySheetPage,
                          private ListBoxCallback,
                          private MIDIInPlayCallback,
                          private TimerCallback {
public:
    InputDevicesSheet(GuiPropertySheet* sheet, MIDISetupHost& host);
    ~InputDevicesSheet() override;

    void Fill(); // again, after the devices were listed anew

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnMIDIIn(const MIDIInEvent& event) override;
    void OnTimer(GuiTimer* timer) override;

    MIDISetupHost& host_;
    std::unique_ptr<GuiListBox> list_;
    std::unique_ptr<ProgressBarControl> meter_;
    GuiTimer* timer_ = nullptr;
    int level_ = 0; // that the meter shows, up to 127
};
