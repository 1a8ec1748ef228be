/*
 * Takes one instrument from the lists of InstrumentDialog. OK and a double click both end in
 * AddSelected, which stores the first selected row and closes the dialog; without a selection it
 * stays open.
 */
#include "dialogs/instruments/change_instrument_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

constexpr InstrumentDialog::Controls kControls{
    .ensembles = 112, .families = 101, .instruments = 102, .add = IDOK};

} // namespace

ChangeInstrumentDialog::ChangeInstrumentDialog(GuiWindow* parent,
                                               const DefaultInstrument* suggested)
    : InstrumentDialog(ResId(231_dialog), parent, kControls), suggested_(suggested) {}

void ChangeInstrumentDialog::BuildControls() {
    InstrumentDialog::BuildControls();
    if (suggested_) Select(*suggested_);
    GetInstrumentList().SetFocus();
    CentreOnParent();
}

void ChangeInstrumentDialog::AddSelected() {
    const TVArray<int> rows = GetInstrumentList().GetSelectedItems();
    if (rows.Count() == 0) return;
    instrument_ = GetInstrumentAt(rows[0]);
    EndModal(true);
}

bool ChangeInstrumentDialog::OnCommand(int id, int code, HWND control) {
    if (id == IDOK) AddSelected();
    if (id == IDCANCEL) EndModal(false);
    // OK is also the id of the add button here, so handing it to the base would run AddSelected a
    // second time.
    return id == IDOK || id == IDCANCEL ? false : InstrumentDialog::OnCommand(id, code, control);
}
