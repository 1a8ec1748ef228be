/*
 * Runs three lists that depend on each other: the ensemble decides the families, and the family
 * decides the instruments. A changed selection refills the lists below it and is stored in Last(),
 * where the next dialog begins. BuildControls must run before the lists are used or ForgetPlaces
 * is called, since it creates the list boxes and the copy in before_.
 */
#include "dialogs/instruments/instrument_dialog.h"

#include "score/instruments/default_instrument.h"
#include "score/instruments/ensemble.h"

#include <algorithm>
#include <unordered_map>

namespace {

constexpr String kFirstEnsemble = u"Common instruments"_s;

} // namespace

// Where the user was, for the next dialog: in every ensemble, and which was the last.
struct InstrumentDialog::Remembered {
    // The family is kept by its name, the instrument by its row within that family.
    struct Place {
        String family;
        int instrument = 0;
    };
    String ensemble = kFirstEnsemble;
    std::unordered_map<String, Place> places;
};

InstrumentDialog::Remembered& InstrumentDialog::Last() {
    // Made at the first call and never deleted, so it stays valid while other static objects are
    // destroyed at exit.
    static auto* const last = new Remembered;
    return *last;
}

InstrumentDialog::InstrumentDialog(const ResId& dialogTemplate, GuiWindow* parent,
                                   const Controls& controls)
    : GuiDialog(dialogTemplate, parent), controls_(controls) {}

InstrumentDialog::~InstrumentDialog() = default;

// Gives a reference, so a caller can set the starting ensemble as well as read it.
String& InstrumentDialog::LastEnsemble() {
    return Last().ensemble;
}

void InstrumentDialog::ForgetPlaces() {
    Last() = *before_;
}

void InstrumentDialog::BuildControls() {
    // Copied before the lists are filled, so nothing that is chosen in this dialog gets into it.
    before_ = std::make_unique<Remembered>(Last());
    ensembles_ = std::make_unique<GuiListBox>(this, this, controls_.ensembles);
    families_ = std::make_unique<GuiListBox>(this, this, controls_.families);
    instruments_ = std::make_unique<GuiListBox>(this, this, controls_.instruments);
    chosen_ = std::make_unique<GuiListBox>(this, this, controls_.chosen);
    FillEnsembles();
    FillFamilies();
    UpdateAddRemoveButtons();
}

const Ensemble* InstrumentDialog::GetSelectedEnsemble() const {
    return FindEnsemble(GetEnsembleName());
}

void InstrumentDialog::FillEnsembles() {
    for (size_t i = 0; i < GetEnsembleCount(); ++i)
        ensembles_->AddStringSorted(GetEnsemble(i)->name);
    // Falls back to the first row when the remembered name is not in the list.
    if (ensembles_->SelectString(Last().ensemble) < 0) ensembles_->SetSelection(0);
}

void InstrumentDialog::FillFamilies() {
    families_->Clear();
    const Ensemble* const ensemble = GetSelectedEnsemble();
    if (!ensemble) return;
    for (const Ensemble::Family& family : ensemble->families)
        families_->AddString(family.name);
    // The place that the user last had in this ensemble goes before the family that the ensemble
    // itself suggests.
    const auto known = Last().places.find(ensemble->name);
    const bool isKnown = known != Last().places.end();
    if (families_->SelectString(isKnown ? known->second.family : ensemble->selectedFamily) < 0)
        families_->SetSelection(0);
    FillInstruments();
    // Has to follow FillInstruments, which selects the ensemble's suggested instrument and would
    // undo this.
    if (isKnown) SelectInstrument(known->second.instrument);
}

void InstrumentDialog::FillInstruments() {
    instruments_->Clear();
    const Ensemble* const ensemble = GetSelectedEnsemble();
    const int family = families_->GetSelection();
    if (!ensemble || family < 0) return;
    int selected = 0;
    for (const DefaultInstrument* instrument : ensemble->families[family].instruments) {
        // The rows must keep the order of the family's instruments, because GetInstrumentAt uses a
        // row as an index into them.
        const int row = instruments_->AddString(CleanInstrumentName(instrument->GetDialogName()));
        if (instrument->GetName() == ensemble->selectedInstrument) selected = row;
    }
    // Row 0 when the suggested instrument is not in this family.
    SelectInstrument(selected);
}

void InstrumentDialog::SelectInstrument(int row) {
    // Clears all rows first, as the list can hold several selected ones and setting a row does not
    // drop the others.
    instruments_->SetItemSelected(-1, false);
    // A row past the end becomes the first: row 7 in a list of 5 selects row 0.
    instruments_->SetItemSelected(row < instruments_->GetCount() ? row : 0, true);
}

const DefaultInstrument* InstrumentDialog::GetInstrumentAt(int row) const {
    const Ensemble* const ensemble = GetSelectedEnsemble();
    const int family = families_->GetSelection();
    if (!ensemble || family < 0) return nullptr;
    const auto& instruments = ensemble->families[family].instruments;
    return row >= 0 && row < static_cast<int>(instruments.size()) ? instruments[row] : nullptr;
}

void InstrumentDialog::UpdateAddRemoveButtons() {
    // Asked before the buttons change, because a button that is disabled loses the focus. The
    // instrument list then takes it, so the keyboard keeps working.
    const bool hadFocus =
        GuiWindow(*this, controls_.add).HasFocus() || GuiWindow(*this, controls_.remove).HasFocus();
    EnableControl(controls_.add, instruments_->GetSelectedCount() > 0);
    EnableControl(controls_.remove, chosen_->GetSelectedCount() > 0);
    if (hadFocus && !GuiWindow(*this, controls_.add).HasFocus() &&
        !GuiWindow(*this, controls_.remove).HasFocus())
        instruments_->SetFocus();
}

void InstrumentDialog::OnListSelectionChanged(GuiListBox* list) {
    if (list == ensembles_.get()) FillFamilies();
    if (list == families_.get()) {
        FillInstruments();
        // For a family that the user picks, the first instrument replaces the suggested one that
        // FillInstruments has selected.
        SelectInstrument(0);
    }
    // A selection in the chosen list does not change the place in the catalogue, so there is
    // nothing to remember.
    if (list != chosen_.get()) {
        const TVArray<int> rows = instruments_->GetSelectedItems();
        Last().ensemble = GetEnsembleName();
        // Only the first selected row is kept: rows 2 and 4 store 2, and no selection stores 0.
        Last().places[Last().ensemble] = {families_->GetSelectedText(),
                                          rows.Count() > 0 ? rows[0] : 0};
    }
    UpdateAddRemoveButtons();
}

void InstrumentDialog::OnListDoubleClicked(GuiListBox* list) {
    if (list == instruments_.get()) AddSelected();
    if (list == chosen_.get()) RemoveSelected();
}

bool InstrumentDialog::OnCommand(int id, int, HWND) {
    if (id == controls_.add) {
        AddSelected();
        instruments_->SetFocus();
    } else if (id == controls_.remove) {
        RemoveSelected();
        // With Remove disabled there is no selected row left to go on with, so the focus is not
        // moved here.
        if (IsEnabled(controls_.remove)) chosen_->SetFocus();
    }
    return false;
}
