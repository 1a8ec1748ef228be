#include "dialogs/sounds/click_dialog.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "dialogs/sounds/drum_kit_sound_control.h"
#include "platform/dialogs.h"
#include "playback/playback_preferences.h"

namespace {

enum Control { kInRecord = 3219, kOffbeats = 3228, kGroups = 3229, kHigh = 3230, kLow = 3231 };

} // namespace

ClickDialog::ClickDialog(GuiWindow* parent) : GuiDialog(ResId(150_dialog), parent) {}

ClickDialog::~ClickDialog() = default;

void ClickDialog::BuildControls() {
    const PlaybackPreferences& preferences = GetPlaybackPreferences();
    high_ = std::make_unique<DrumKitSoundControl>(this, kHigh, preferences.clickHighPitchName);
    low_ = std::make_unique<DrumKitSoundControl>(this, kLow, preferences.clickLowPitchName);
    CheckButton(kInRecord, preferences.clickInRecord);
    CheckButton(kOffbeats, preferences.clickOffbeats);
    CheckButton(kGroups, preferences.clickUsesGroups);
    CentreOnParent();
}

void ClickDialog::Store() {
    PlaybackPreferences& preferences = GetPlaybackPreferences();
    preferences.clickInRecord = IsButtonChecked(kInRecord);
    preferences.clickOffbeats = IsButtonChecked(kOffbeats);
    preferences.clickUsesGroups = IsButtonChecked(kGroups);
    preferences.clickHighPitchName = high_->GetText();
    preferences.clickLowPitchName = low_->GetText();
}

void ClickDialog::Accept() {
    Store();
    EndModal(true);
}
