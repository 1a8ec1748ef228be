#pragma once

#include "dialogs/instruments/instrument_dialog.h"
#include "gui/controls/combo_box_callback.h"
#include "score/instruments/stave_organiser.h"

class EditContext;
class GuiComboBox;
class Music;

// Adds instruments to a score, takes some away and puts them in order. The score follows when the
// caller applies the organiser.
class CreateInstrumentDialog : public InstrumentDialog, public ComboBoxCallback {
public:
    CreateInstrumentDialog(GuiWindow* parent, const Music& music);

    ~CreateInstrumentDialog() override;

    // After OK. Staves with another output get their instrument's sound there.
    void ApplyTo(Music& music, const EditContext& edit);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

private:
    void FillConnections();
    void ShowConnection(); // of the selected staves
    void AddSelected() override;
    void RemoveSelected() override;
    void Move(bool isDown);
    void AddExtraStaves(bool isBelow);
    String FindOrder() const;

    StaveOrganiser::Rows GetSelectedRows() const;
    void FillChosenList(const StaveOrganiser::Rows& selected = {});
    void UpdateScoreButtons();

    const Music& music_;
    StaveOrganiser organiser_;
    std::unique_ptr<GuiComboBox> connections_;
    int connection_ = -1; // of instruments that are added; -1: the score has none to choose from
};
