#pragma once

#include "dialogs/instruments/instrument_dialog.h"

// Gives the staves of a scan or another foreign file their instruments, from the top.
class OPTInstrumentDialog : public InstrumentDialog {
public:
    OPTInstrumentDialog(GuiWindow* parent, const std::vector<String>& staves);

    const std::vector<const DefaultInstrument*>& GetInstruments() const { return instruments_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;

private:
    void AddSelected() override;
    void RemoveSelected() override;
    int CountStaves() const; // of the chosen instruments
    void UpdateButtons();

    const std::vector<String>& staves_;
    std::vector<const DefaultInstrument*> instruments_;
    std::unique_ptr<GuiListBox> staveNames_;
};
