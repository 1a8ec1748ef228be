/*
 * Fills two lists from the default instruments, real ones in one and the others as effects, and
 * keeps the pair picked in them. The getters dereference what Accept found, so they may be used
 * only after it has succeeded.
 */
#include "dialogs/sounds/new_effect_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/instruments/default_instrument_list.h"

namespace {

enum Control { kEffects = 1024, kInstruments = 1025 };

// What was chosen last.
int lastEffect = 0;
int lastInstrument = 0;

// Each row carries its index in the default instruments, because the split into two lists makes
// row numbers differ from it. No selection gives null.
const DefaultInstrument* GetSelected(const GuiComboBox& list) {
    const int row = list.GetSelection();
    if (row < 0) return nullptr;
    return &GetDefaultInstruments().At(static_cast<int>(list.GetItemData(row)));
}

} // namespace

NewEffectDialog::NewEffectDialog(GuiWindow* parent) : GuiDialog(ResId(1601_dialog), parent) {}

NewEffectDialog::~NewEffectDialog() = default;

void NewEffectDialog::BuildControls() {
    effects_ = std::make_unique<GuiComboBox>(this, nullptr, kEffects);
    instruments_ = std::make_unique<GuiComboBox>(this, nullptr, kInstruments);
    for (int i = 0; i < GetDefaultInstruments().Count(); ++i) {
        const DefaultInstrument& instrument = GetDefaultInstruments().At(i);
        GuiComboBox& list = instrument.isReal ? *instruments_ : *effects_;
        const String& name = instrument.isReal ? instrument.GetName() : instrument.GetDialogName();
        list.SetItemData(list.AddString(CleanInstrumentName(name)), i);
    }
    effects_->SetSelection(lastEffect);
    instruments_->SetSelection(lastInstrument);
    CentreOnParent();
}

void NewEffectDialog::Accept() {
    effect_ = GetSelected(*effects_);
    instrument_ = GetSelected(*instruments_);
    // Both are needed; otherwise the dialog stays open and the remembered rows stay as they were.
    if (!effect_ || !instrument_) return;
    lastEffect = effects_->GetSelection();
    lastInstrument = instruments_->GetSelection();
    EndModal(true);
}
