#pragma once

#include "core/text/string_list.h"
#include "dialogs/instruments/instrument_dialog.h"

// Lets the user choose some instruments of the catalogue. They go in and come out by name.
class ChooseInstrumentDialog : public InstrumentDialog {
public:
    // Names that the catalogue lacks are told to the user, and left out.
    ChooseInstrumentDialog(GuiWindow* parent, const StringList& names);

    void GetChosenNames(StringList& names) const;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void AddSelected() override;
    void RemoveSelected() override;

    std::vector<const DefaultInstrument*> chosen_; // in the order of their rows
};
