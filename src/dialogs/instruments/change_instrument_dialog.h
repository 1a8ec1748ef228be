#pragma once

#include "dialogs/instruments/instrument_dialog.h"

// Asks which instrument a player takes.
class ChangeInstrumentDialog : public InstrumentDialog {
public:
    // `suggested` is selected at first; it may be null.
    ChangeInstrumentDialog(GuiWindow* parent, const DefaultInstrument* suggested);

    const DefaultInstrument* GetInstrument() const { return instrument_; } // null after Cancel

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void AddSelected() override;

    const DefaultInstrument* suggested_;
    const DefaultInstrument* instrument_ = nullptr;
};
