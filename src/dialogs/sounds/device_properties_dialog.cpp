/*
 * Edits the sample rate and the reverb in the properties that GetRenderingProperties shares out.
 * BuildControls fills the controls from them, and Accept writes straight into the same object, so
 * nothing changes before that.
 */
#include "dialogs/sounds/device_properties_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "sounds/sound_settings.h"

namespace {

enum Control { kReverb = 1003, kRate = 1004 };

constexpr int kRates[] = {96000, 48000, 44100, 22050, 11000}; // Hz
constexpr int kUsualRate = 48000;

} // namespace

DevicePropertiesDialog::DevicePropertiesDialog(GuiWindow* parent)
    : GuiDialog(ResId(746_dialog), parent) {}

DevicePropertiesDialog::~DevicePropertiesDialog() = default;

void DevicePropertiesDialog::BuildControls() {
    const RenderingProperties& properties = GetRenderingProperties();
    rates_ = std::make_unique<GuiComboBox>(this, nullptr, kRate);
    // The rate travels with its row as item data, so Accept needs neither the text nor the
    // position.
    for (const int rate : kRates)
        rates_->SetItemData(rates_->AddString(String(rate)), rate);
    // A stored 32000 is in no row, so 48000 is selected and Accept has a row to read. kUsualRate
    // must therefore stay in kRates.
    if (rates_->SelectItemData(properties.sampleRate) < 0) rates_->SelectItemData(kUsualRate);
    CheckButton(kReverb, properties.reverb);
    CentreOnParent();
}

void DevicePropertiesDialog::Accept() {
    RenderingProperties& properties = GetRenderingProperties();
    properties.sampleRate = static_cast<int32_t>(rates_->GetItemData(rates_->GetSelection()));
    properties.reverb = IsButtonChecked(kReverb);
    EndModal(true);
}
