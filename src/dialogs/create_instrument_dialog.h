#pragma once

#include "dialogs/instrument_dialog.h"
#include "score/instruments/stave_organiser.h"

class Music;

// Adds instruments to a score, takes some away and puts them in order. The score follows when the
// caller applies the organiser.
class CreateInstrumentDialog : public InstrumentDialog {
public:
    CreateInstrumentDialog(GuiWindow* parent, const Music& music);

    StaveOrganiser& GetOrganiser() { return organiser_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;

private:
    void AddSelected() override;
    void RemoveSelected() override;
    void Move(bool isDown);
    void AddExtraStaves(bool isBelow);

    StaveOrganiser::Rows GetSelectedRows() const;
    void FillChosenList(const StaveOrganiser::Rows& selected = {}, int offset = 0);
    void UpdateScoreButtons();

    StaveOrganiser organiser_;
};
