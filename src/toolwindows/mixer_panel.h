/*
 * Declares the dialog panel that shows and edits the sound of one stave at a time. ShowStave tells
 * it the score and the stave; the panel's own controls then report to it through the callback
 * interfaces it inherits privately, and it holds a MixValueEditor through which a stave's values
 * can be changed. The controls and fields belong to the panel, while the score, the editor, the
 * sampler and the preferences belong to others.
 */
#pragma once

#include "dialogs/sounds/sound_selection_control.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/int_edit_control.h"
#include "gui/controls/up_down_control.h"
#include "gui/dialogs/embeddable_dialog.h"
#include "playback/player/stave_mix.h"

#include <memory>
#include <vector>

class SamplerManager;
class MixValueEditor;
struct PlaybackPreferences;

// Beside the mixer's strips: where the selected stave is heard, and with which sound.
class MixerPanel : public EmbeddableDialog,
                   private UpDownControlCallback,
                   private EditControlCallback,
                   private ComboBoxCallback,
                   private SoundSelectionCallback {
public:
    MixerPanel(GuiWindow* mixer, MixValueEditor& editor, const SamplerManager& sampler,
               PlaybackPreferences& preferences);
    // Field is only declared here, so the destructor must be defined where Field is complete;
    // otherwise fields_ could not delete its elements.
    ~MixerPanel() override;

    void ShowStave(Music& music, int staveIndex);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    struct Field;
    void UpDownDelta(int delta, int controlId) override;
    void UpDownButtonDown(int controlId) override;
    void UpDownButtonUp(int controlId) override;
    void EditChanged(EditControl* control) override;
    void EditLostFocus(EditControl* control) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnComboClosedUp(GuiComboBox* combo) override;
    void SoundChosen(const MIDINamedPatch& sound, int channel, StaveChannel* stave) override;

    Field* FindField(const EditControl* control);
    Field* FindArrows(int id);
    void Start(Field& field);
    void End();
    void ShowValue(Field& field);
    void ShowListing();
    int ToShown(MixValue what, int value) const;
    int FromShown(MixValue what, int shown) const;
    void ShowOutputs();
    void ShowDevice();
    void ChooseOutput();
    void ChoosePriority();
    void ChooseListing();

    // These three are references, so what they refer to must outlive the panel.
    MixValueEditor& editor_;
    const SamplerManager& sampler_;
    PlaybackPreferences& preferences_;
    // Not owned, and null at first, so code that uses it must allow for a panel without a score.
    Music* music_ = nullptr;
    int staveIndex_ = kClickStave;
    std::vector<std::unique_ptr<Field>> fields_;
    std::unique_ptr<GuiComboBox> outputs_;
    std::unique_ptr<GuiComboBox> priority_; // of the sample player
    std::unique_ptr<SoundSelectionControl> sound_;
    const Field* changing_ = nullptr; // that the user changes now
    bool isShowing_ = false;          // texts change without the user
};
