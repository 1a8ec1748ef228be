#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>
#include <vector>

class GuiComboBox;
class MaskedEditControl;
class Music;
class PlayingOptions;
class SwingPattern;

// How freely a score is played, and what its devices are told. OK is one step to undo.
class PerformanceDialog : public GuiDialog, public ComboBoxCallback {
public:
    PerformanceDialog(GuiWindow* parent, Music& music);
    ~PerformanceDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void FillCombos(const PlayingOptions& options);
    void ShowReverb(int reverb);
    void UpdateReverb(); // what can be changed
    int GetReverb() const;
    void Store();

    Music& music_;
    std::vector<const SwingPattern*> swings_; // in the order of the list
    std::unique_ptr<GuiComboBox> espressivo_;
    std::unique_ptr<GuiComboBox> rubato_;
    std::unique_ptr<GuiComboBox> swing_;
    std::vector<std::unique_ptr<MaskedEditControl>> fields_; // for numbers
};
