/*
 * Shows the preferences for the click and writes them back on Accept. They are held by reference,
 * so Store changes the caller's object directly.
 */
#include "dialogs/sounds/click_dialog.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "dialogs/sounds/drum_kit_sound_control.h"
#include "platform/dialogs.h"
#include "playback/playback_preferences.h"

namespace {

enum Control { kInRecord = 3219, kOffbeats = 3228, kGroups = 3229, kHigh = 3230, kLow = 3231 };

} // namespace

ClickDialog::ClickDialog(GuiWindow* parent, PlaybackPreferences& preferences)
    : GuiDialog(ResId(150_dialog), parent), preferences_(preferences) {}

// Defined here because the header only declares DrumKitSoundControl, and unique_ptr needs the
// whole type to delete it.
ClickDialog::~ClickDialog() = default;

void ClickDialog::BuildControls() {
    const ClickStyle& style = preferences_.click;
    high_ = std::make_unique<DrumKitSoundControl>(this, kHigh, style.highSound);
    low_ = std::make_unique<DrumKitSoundControl>(this, kLow, style.lowSound);
    CheckButton(kInRecord, preferences_.clickInRecord);
    CheckButton(kOffbeats, style.hasOffbeats);
    CheckButton(kGroups, style.usesGroups);
    CentreOnParent();
}

void ClickDialog::Store() {
    preferences_.clickInRecord = IsButtonChecked(kInRecord);
    // The values go by position, so their order must be that of ClickStyle: offbeats, groups, high
    // sound, low sound.
    preferences_.click = {IsButtonChecked(kOffbeats), IsButtonChecked(kGroups), high_->GetText(),
                          low_->GetText()};
}

void ClickDialog::Accept() {
    Store();
    EndModal(true);
}
