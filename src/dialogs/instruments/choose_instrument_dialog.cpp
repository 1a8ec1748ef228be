/*
 * Keeps chosen_ and the rows of the chosen list in step: the constructor looks the names up,
 * BuildControls makes a row for each instrument found, and adding or removing changes both
 * together. Row i always stands for chosen_[i], so neither may be changed or sorted alone.
 */
#include "dialogs/instruments/choose_instrument_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "score/instruments/default_instrument_list.h"
#include "texts/document.h"

#include <algorithm>

namespace {

constexpr InstrumentDialog::Controls kControls{.ensembles = 114,
                                               .families = 101,
                                               .instruments = 102,
                                               .chosen = 103,
                                               .add = 104,
                                               .remove = 105};

} // namespace

ChooseInstrumentDialog::ChooseInstrumentDialog(GuiWindow* parent, const StringList& names)
    : InstrumentDialog(ResId(1870_dialog), parent, kControls) {
    // Gathers the names that were not found into one message, so "Foo" and "Bar" are told as "Foo,
    // Bar".
    String unknown;
    for (int i = 0; i < names.Count(); ++i) {
        if (const DefaultInstrument* const found = GetDefaultInstruments().FindByName(names[i]))
            chosen_.push_back(found);
        else
            unknown += (unknown.IsEmpty() ? u""_s : u", "_s) + names[i];
    }
    if (unknown.IsNotEmpty()) ShowMessage(ResId(Texts::UnknownInstruments).GetString() + unknown);
}

void ChooseInstrumentDialog::GetChosenNames(StringList& names) const {
    names = StringList();
    for (const DefaultInstrument* const instrument : chosen_)
        names.Append(instrument->GetName());
}

void ChooseInstrumentDialog::BuildControls() {
    InstrumentDialog::BuildControls();
    for (const DefaultInstrument* const instrument : chosen_)
        GetChosenList().AddString(CleanInstrumentName(instrument->GetFullName()));
    CentreOnParent();
}

void ChooseInstrumentDialog::AddSelected() {
    const TVArray<int> rows = GetInstrumentList().GetSelectedItems();
    for (int i = 0; i < rows.Count(); ++i) {
        const DefaultInstrument* const instrument = GetInstrumentAt(rows[i]);
        // An instrument that is already chosen is skipped, so adding it again makes no second row.
        if (!instrument || std::ranges::find(chosen_, instrument) != chosen_.end()) continue;
        chosen_.push_back(instrument);
        GetChosenList().AddString(CleanInstrumentName(instrument->GetFullName()));
    }
    UpdateAddRemoveButtons();
}

void ChooseInstrumentDialog::RemoveSelected() {
    const TVArray<int> rows = GetChosenList().GetSelectedItems();
    // Goes from the last row to the first, because each removal moves the later rows up. With rows
    // 1 and 3, removing 1 first would turn the old row 3 into row 2.
    for (int i = rows.Count(); i-- > 0;) {
        chosen_.erase(chosen_.begin() + rows[i]);
        GetChosenList().DeleteString(rows[i]);
    }
    UpdateAddRemoveButtons();
}

bool ChooseInstrumentDialog::OnCommand(int id, int code, HWND control) {
    if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
    // The base acts only on the ids 104 and 105 here, so OK and Cancel pass through it without
    // effect.
    return InstrumentDialog::OnCommand(id, code, control);
}
