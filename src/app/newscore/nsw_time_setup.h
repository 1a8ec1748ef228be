/*
 * Declares a page that is at the same time the handler of the time signature's controls: the
 * wizard's calls, the combo boxes and the edit control all come in here, and what concerns the
 * time is handed to the base class.
 */
#pragma once

#include "app/newscore/new_score_wizard_page.h"
#include "dialogs/signatures/time_signature_choice.h"
#include "gui/controls/edit_control.h"
#include "score/bars/bar_position.h"

class MaskedEditControl;

// The time signature of a new score, its upbeat and its tempo.
class NSWTimeSetup : public NewScoreWizardPage,
                     public TimeSignatureDialogsBase,
                     public EditControlCallback {
public:
    explicit NSWTimeSetup(NewScoreWizard& wizard);
    // Defined in the source file, where MaskedEditControl is a complete type that beats_ can
    // delete.
    ~NSWTimeSetup() override;

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;
    void AddTo(Score& score) override;

private:
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnComboLostFocus(GuiComboBox* combo) override;
    void EditChanged(EditControl* edit) override;

    void EnableControls();
    void ListTempoWords();
    void SuggestTempo();
    void EditBeamGroups();
    // Both methods that write are const and change just the music they are given, so adding to a
    // score leaves the page's choices as they were.
    void AddTimeSignature(Music& music) const;
    void AddTempo(Music& music) const;

    std::unique_ptr<GuiComboBox> words_;
    std::unique_ptr<SrControl> beat_;
    std::unique_ptr<MaskedEditControl> beats_; // a minute
    bool areBeatsTyped_ = false;               // else they follow the word
};
