/*
 * Edits a private copy of the playback settings, which the caller fetches with GetSettings after
 * Accept. Tables tie control ids to members of the settings, and both ShowSettings and
 * ReadSettings walk them, so a new field needs just a table entry and a control. Two boxes decide
 * which attack fields are enabled.
 */
#include "dialogs/sounds/gpo_playback_settings_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "platform/dialogs.h"

#include <cmath>

namespace {

using Settings = GPOPlaybackSettings;

enum Control {
    kDefaults = 3,
    // Dynamic i has its volume in control 1002 + i and its attack in 1010 + i, so at most eight
    // dynamics fit before the ids overlap.
    kFirstVolume = 1002, // by dynamic
    kFirstAttack = 1010,
    kAttackWithDynamics = 1027,
    kArticulationAttack = 1028,
};

struct NumberField {
    int id;
    int32_t Settings::*value;
};
constexpr NumberField kArticulations[] = {
    {1030, &Settings::staccatissimoAttackOffset}, {1034, &Settings::staccatoAttackOffset},
    {1036, &Settings::marcatoAttackOffset},       {1038, &Settings::tenutoAttackOffset},
    {1040, &Settings::accentAttackOffset},        {1042, &Settings::wedgeAttackOffset}};
constexpr NumberField kNumbers[] = {{1046, &Settings::fzBoost},
                                    {1048, &Settings::sfzBoost},
                                    {1050, &Settings::minUnmeasuredTremolos},
                                    {1053, &Settings::trillAndTremoloAttack},
                                    {1061, &Settings::defaultAttack}};

// The settings hold a share and the control shows it in percent: 0.25 appears as 25 and is divided
// by 100 when read.
struct PercentField {
    int id;
    float Settings::*share;
};
constexpr PercentField kDecays[] = {
    {1054, &Settings::fpDecay}, {1055, &Settings::fzDecay}, {1056, &Settings::sfzDecay}};

struct FlagBox {
    int id;
    bool Settings::*flag;
};
constexpr FlagBox kFlags[] = {{kAttackWithDynamics, &Settings::changeAttackWithDynamics},
                              {kArticulationAttack, &Settings::modifyArticulationAttack},
                              {1051, &Settings::convertLiveVelocitiesToVolume},
                              {1059, &Settings::convertLiveVelocitiesToAttack}};

// Calls `each` with the field of every number.
template <typename Values, typename Each>
void ForEachNumber(Values& settings, Each each) {
    for (int i = 0; i < Settings::DynamicCount; ++i) {
        each(kFirstVolume + i, settings.volumes[static_cast<size_t>(i)]);
        each(kFirstAttack + i, settings.attacks[static_cast<size_t>(i)]);
    }
    for (const NumberField& field : kArticulations)
        each(field.id, settings.*field.value);
    for (const NumberField& field : kNumbers)
        each(field.id, settings.*field.value);
}

} // namespace

GPOPlaybackSettingsDialog::GPOPlaybackSettingsDialog(GuiWindow* parent, const Settings& settings)
    : GuiDialog(ResId(1411_dialog), parent), settings_(settings) {}

void GPOPlaybackSettingsDialog::BuildControls() {
    ShowSettings();
    CentreOnParent();
}

void GPOPlaybackSettingsDialog::ShowSettings() {
    ForEachNumber(settings_, [&](int id, int32_t value) { SetControlText(id, String(value)); });
    // Rounding keeps a product just below 29 from being shown as 28.
    for (const PercentField& field : kDecays)
        SetControlText(field.id, String(std::lround(settings_.*field.share * 100)));
    for (const FlagBox& box : kFlags)
        CheckButton(box.id, settings_.*box.flag);
    UpdateFields();
}

// Goes by the boxes and not by settings_, so ShowSettings must have checked them before. Disabled
// fields keep their numbers, and ReadSettings still reads them.
void GPOPlaybackSettingsDialog::UpdateFields() {
    for (int i = 0; i < Settings::DynamicCount; ++i)
        EnableControl(kFirstAttack + i, IsButtonChecked(kAttackWithDynamics));
    for (const NumberField& field : kArticulations)
        EnableControl(field.id, IsButtonChecked(kArticulationAttack));
}

void GPOPlaybackSettingsDialog::ReadSettings() {
    // The callback takes a reference here, so each number lands in settings_; ShowSettings passes
    // the same fields by value.
    ForEachNumber(settings_, [&](int id, int32_t& value) { value = GetControlText(id).ToInt(); });
    for (const PercentField& field : kDecays)
        settings_.*field.share = static_cast<float>(TypedNumber(GetControlText(field.id))) / 100;
    for (const FlagBox& box : kFlags)
        settings_.*box.flag = IsButtonChecked(box.id);
    // Fields may contain numbers of any size, so the limits are applied once everything has been
    // read.
    settings_.Clamp();
}

bool GPOPlaybackSettingsDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kAttackWithDynamics:
    case kArticulationAttack:
        UpdateFields();
        break;
    case kDefaults:
        // This resets only the dialog's copy. The controls must be filled again, as Accept reads
        // them and would otherwise bring the old numbers back.
        settings_ = {};
        ShowSettings();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}

void GPOPlaybackSettingsDialog::Accept() {
    ReadSettings();
    EndModal(true);
}
