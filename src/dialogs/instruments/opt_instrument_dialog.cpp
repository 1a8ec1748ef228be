/*
 * Lets the user choose instruments until their staves add up to exactly the number of names in
 * staves_, which a second list shows. Row i of the chosen list stands for instruments_[i].
 * UpdateButtons sets the buttons by that sum and not by the selection, so it has to run after the
 * base has set them.
 */
#include "dialogs/instruments/opt_instrument_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "score/instruments/default_instrument.h"
#include "texts/scans.h"

namespace {

enum Control {
    kFamilies = 101,
    kInstruments = 102,
    kChosen = 103,
    kAdd = 104,
    kRemove = 105,
    kEnsembles = 114,
    kStaves = 1000,
};

} // namespace

OPTInstrumentDialog::OPTInstrumentDialog(GuiWindow* parent, const std::vector<String>& staves)
    : InstrumentDialog(ResId(3333_dialog), parent,
                       {.ensembles = kEnsembles,
                        .families = kFamilies,
                        .instruments = kInstruments,
                        .chosen = kChosen,
                        .add = kAdd,
                        .remove = kRemove}),
      staves_(staves) {}

void OPTInstrumentDialog::BuildControls() {
    InstrumentDialog::BuildControls();
    staveNames_ = std::make_unique<GuiListBox>(this, nullptr, kStaves);
    for (const String& name : staves_)
        staveNames_->AddString(name);
    UpdateButtons();
    CentreOnParent();
}

// Counts staves, not instruments: one with two staves and one with a single stave make 3.
int OPTInstrumentDialog::CountStaves() const {
    int staves = 0;
    for (const DefaultInstrument* const instrument : instruments_)
        staves += instrument->numStaves;
    return staves;
}

void OPTInstrumentDialog::UpdateButtons() {
    const bool isComplete = CountStaves() == static_cast<int>(staves_.size());
    // Add is open while the numbers differ, and OK only when they are equal, so the two are never
    // enabled together.
    EnableControl(kAdd, !isComplete);
    EnableControl(kRemove, !instruments_.empty());
    EnableControl(IDOK, isComplete);
}

void OPTInstrumentDialog::AddSelected() {
    std::vector<const DefaultInstrument*> selected;
    // The whole selection is added up before a row is made, so it goes in completely or not at
    // all. With 4 staves in the scan and 3 taken, an instrument with two makes 5 and is refused.
    int staves = CountStaves();
    for (const int row : GetInstrumentList().GetSelectedItems())
        if (const DefaultInstrument* const instrument = GetInstrumentAt(row)) {
            selected.push_back(instrument);
            staves += instrument->numStaves;
        }
    if (staves > static_cast<int>(staves_.size())) {
        ShowMessage(ResId(Texts::ScanHasFewerStaves));
        return UpdateButtons();
    }
    for (const DefaultInstrument* const instrument : selected) {
        instruments_.push_back(instrument);
        const String& name = instrument->GetName();
        // The number of staves is shown only when there is more than one, as it then explains how
        // the sum grows.
        GetChosenList().AddString(
            instrument->numStaves > 1
                ? String(ResId(Texts::InstrumentWithStaves), name, String(instrument->numStaves))
                : name);
    }
    UpdateButtons();
}

void OPTInstrumentDialog::RemoveSelected() {
    const TVArray<int> rows = GetChosenList().GetSelectedItems();
    // From the last row to the first, so that a removal does not shift the rows still to be
    // removed.
    for (int i = rows.Count() - 1; i >= 0; --i) {
        instruments_.erase(instruments_.begin() + rows[i]);
        GetChosenList().DeleteString(rows[i]);
    }
    UpdateButtons();
}

bool OPTInstrumentDialog::OnCommand(int id, int code, HWND control) {
    if (id == IDOK || id == IDCANCEL) {
        EndModal(id == IDOK);
        // Returns here, so the base handles only the other commands.
        return false;
    }
    return InstrumentDialog::OnCommand(id, code, control);
}

void OPTInstrumentDialog::OnListSelectionChanged(GuiListBox* list) {
    // The base enables Add and Remove by what is selected; UpdateButtons then overrules it. In the
    // other order Add could be enabled with all staves taken.
    InstrumentDialog::OnListSelectionChanged(list);
    UpdateButtons();
}
