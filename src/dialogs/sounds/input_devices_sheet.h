#pragma once

#include "gui/application/gui_timer.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/property_sheet_page.h"
#include "sounds/midi_in_play_callback.h"
#include "sounds/note_input_filter.h"

#include <memory>

class GuiListBox;
class ImageStaticControl;
class IntEditControl;
class MIDISetupHost;
class PitchCombo;
class ProgressBarControl;
class SpinHelper;

// The MIDI keyboard that is listened to, and which of its notes are entered. Another keyboard is
// heard at once, and what is played there shows; the rest holds from OK on.
class InputDevicesSheet : public PropertySheetPage,
                          private ListBoxCallback,
                          private ComboBoxCallback,
                          private MIDIInPlayCallback,
                          private TimerCallback {
public:
    InputDevicesSheet(GuiPropertySheet* sheet, MIDISetupHost& host);
    ~InputDevicesSheet() override;

    void Fill(); // again, after the devices were listed anew

    void BuildControls() override;
    void Activate() override { Fill(); } // the other page may have listed the devices anew
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void BuildFilter();
    void BuildGuitar();
    void EnableControls();
    void ShowPitches();
    void ShowLamp(int picture);
    void StoreFilter() const;
    void StoreGuitar() const;

    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnMIDIIn(const MIDIInEvent& event) override;
    void OnTimer(GuiTimer* timer) override;

    MIDISetupHost& host_;
    std::unique_ptr<GuiListBox> list_;
    std::unique_ptr<ProgressBarControl> meter_;
    OwnedTimer timer_;
    int level_ = 0; // that the meter shows, up to 127

    std::unique_ptr<ImageStaticControl> lamp_; // whether the last note would be entered
    int lampTime_ = 0;                         // ms that it still shows it
    std::unique_ptr<IntEditControl> velocity_;
    std::unique_ptr<IntEditControl> duration_;
    std::unique_ptr<PitchCombo> lowest_;
    std::unique_ptr<PitchCombo> highest_;
    NoteInputFilter::Range pitches_{}; // that the two show, as far as it makes sense
    std::unique_ptr<IntEditControl> firstChannel_;
    std::unique_ptr<SpinHelper> channelArrows_;
};
