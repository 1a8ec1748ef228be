/*
 * Copies the sample player's options and two playback preferences into check boxes and a number
 * field, and writes them back on OK. The host is the source and the target of both; until Accept
 * calls Store, changes live in the controls alone. Clicks on the boxes for use and for the limit
 * go through OnCommand, which has UpdateControls work out afresh what is enabled.
 */
#include "dialogs/sounds/sampler_player_options_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "platform/dialogs.h"
#include "playback/playback_preferences.h"
#include "sounds/midi_device_type.h"
#include "sounds/sampler_options.h"
#include "texts/sample_player.h"

#include <algorithm>

namespace {

enum Control {
    kUnload = 1006,
    kReverb = 1007,
    kShareSlots = 1008,
    kHasLimit = 1009,
    kIsUsed = 1010,
    kLoad = 1011,
    kLibraries = 1012,
    kLimit = 1037,
    kLimitUnit = 1038,
};

// Ties a check box to the flag it edits. Filling, enabling and storing all run through kBoxes, so
// a row there is enough to take a further flag through all three.
struct OptionBox {
    int id;
    bool SamplerOptions::*option;
};
constexpr OptionBox kBoxes[] = {{kLoad, &SamplerOptions::loadsSoundsWithScore},
                                {kUnload, &SamplerOptions::unloadsWhenSwitching},
                                {kReverb, &SamplerOptions::usesReverb},
                                {kShareSlots, &SamplerOptions::sharesSlots}};

} // namespace

SamplerPlayerOptionsDialog::SamplerPlayerOptionsDialog(GuiWindow* parent, MIDISetupHost& host)
    : GuiDialog(ResId(2003_dialog), parent), host_(host) {}

void SamplerPlayerOptionsDialog::BuildControls() {
    const SamplerOptions options = host_.GetSamplePlayerOptions();
    for (const OptionBox& box : kBoxes)
        CheckButton(box.id, options.*box.option);
    // kAllSlots stands for no limit, so it shows as a cleared box and is never written into the
    // number field.
    CheckButton(kHasLimit, options.maxSlots != SamplerOptions::kAllSlots);
    if (options.maxSlots != SamplerOptions::kAllSlots)
        SetControlText(kLimit, String(options.maxSlots));
    const PlaybackPreferences& preferences = host_.GetPlaybackPreferences();
    CheckButton(kIsUsed, preferences.usesSamplePlayer);
    CheckButton(kLibraries, preferences.usesLibraryPlayback);
    // This depends on the libraries that have sounds, not on whether the sample player is used, so
    // UpdateControls leaves it alone.
    EnableControl(kLibraries, HasSoundsOf(SoundLibrary::GPO) || HasSoundsOf(SoundLibrary::TVQ));
    UpdateControls();
    CentreOnParent();
}

void SamplerPlayerOptionsDialog::UpdateControls() {
    const bool isUsed = IsButtonChecked(kIsUsed);
    for (const OptionBox& box : kBoxes)
        EnableControl(box.id, isUsed);
    EnableControl(kHasLimit, isUsed);
    EnableControl(kLimitUnit, isUsed);
    EnableControl(kLimit, isUsed && IsButtonChecked(kHasLimit));
}

// Begins with as many as there are now.
void SamplerPlayerOptionsDialog::LimitSlots() {
    // Each tick of the box replaces the number in the field; clearing it leaves the number there,
    // disabled.
    if (IsButtonChecked(kHasLimit)) SetControlText(kLimit, String(host_.CountSamplePlayerSlots()));
    UpdateControls();
}

void SamplerPlayerOptionsDialog::Store() {
    // Starts from the host's present options, so that those without a control here keep their
    // values.
    SamplerOptions options = host_.GetSamplePlayerOptions();
    for (const OptionBox& box : kBoxes)
        options.*box.option = IsButtonChecked(box.id);
    // A limit is at least 1: an entry of 0 or -5 is stored as 1.
    options.maxSlots = IsButtonChecked(kHasLimit) ? std::max(GetControlText(kLimit).ToInt(), 1)
                                                  : SamplerOptions::kAllSlots;
    host_.SetSamplePlayerOptions(options);

    PlaybackPreferences& preferences = host_.GetPlaybackPreferences();
    const bool isUsed = IsButtonChecked(kIsUsed);
    // Must come before the assignment below, which would make the two values equal and the message
    // about the restart would never show.
    if (isUsed != preferences.usesSamplePlayer)
        ShowMessage(
            ResId(isUsed ? Texts::SamplerComesAfterRestart : Texts::SamplerGoesAfterRestart));
    preferences.usesSamplePlayer = isUsed;
    preferences.usesLibraryPlayback = IsButtonChecked(kLibraries);
}

bool SamplerPlayerOptionsDialog::OnCommand(int id, int code, HWND control) {
    if (id == kHasLimit) LimitSlots();
    if (id == kIsUsed) UpdateControls();
    return GuiDialog::OnCommand(id, code, control);
}

void SamplerPlayerOptionsDialog::Accept() {
    Store();
    EndModal(true);
}
