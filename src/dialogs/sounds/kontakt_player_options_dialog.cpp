/*
 * Shows and stores the sample player's options and the two playback preferences that go with them.
 * BuildControls fills the controls; from then on changes live only in the controls until OK runs
 * Store, so Cancel has nothing to take back. UpdateControls disables what makes no sense while the
 * player is not used.
 */
#include "dialogs/sounds/kontakt_player_options_dialog.h"

#include "core/resource_number.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "platform/dialogs.h"
#include "playback/playback_preferences.h"
#include "sounds/kontakt_options.h"
#include "sounds/midi_device_type.h"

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

// Ties a check box to a member of KontaktOptions, so that one table serves filling, enabling and
// storing. A new option of this sort needs just an id and a row.
struct OptionBox {
    int id;
    bool KontaktOptions::*option;
};
constexpr OptionBox kBoxes[] = {{kLoad, &KontaktOptions::loadsSoundsWithScore},
                                {kUnload, &KontaktOptions::unloadsWhenSwitching},
                                {kReverb, &KontaktOptions::usesReverb},
                                {kShareSlots, &KontaktOptions::sharesSlots}};

} // namespace

KontaktPlayerOptionsDialog::KontaktPlayerOptionsDialog(GuiWindow* parent, MIDISetupHost& host)
    : GuiDialog(ResId(2003_dialog), parent), host_(host) {}

void KontaktPlayerOptionsDialog::BuildControls() {
    const KontaktOptions options = host_.GetSamplePlayerOptions();
    for (const OptionBox& box : kBoxes)
        CheckButton(box.id, options.*box.option);
    CheckButton(kHasLimit, options.maxSlots != KontaktOptions::kAllSlots);
    // kAllSlots stands for no limit, so it is not shown as a number.
    if (options.maxSlots != KontaktOptions::kAllSlots)
        SetControlText(kLimit, String(options.maxSlots));
    CheckButton(kIsUsed, GetPlaybackPreferences().usesSamplePlayer);
    CheckButton(kLibraries, GetPlaybackPreferences().usesLibraryPlayback);
    EnableControl(kLibraries, HasSoundsOf(SoundLibrary::GPO) || HasSoundsOf(SoundLibrary::TVQ));
    // Reads the boxes for use and limit, so it must follow their setting.
    UpdateControls();
    CentreOnParent();
}

void KontaktPlayerOptionsDialog::UpdateControls() {
    const bool isUsed = IsButtonChecked(kIsUsed);
    for (const OptionBox& box : kBoxes)
        EnableControl(box.id, isUsed);
    EnableControl(kHasLimit, isUsed);
    EnableControl(kLimitUnit, isUsed);
    EnableControl(kLimit, isUsed && IsButtonChecked(kHasLimit));
}

// Begins with as many as there are now.
void KontaktPlayerOptionsDialog::LimitSlots() {
    if (IsButtonChecked(kHasLimit)) SetControlText(kLimit, String(host_.CountSamplePlayerSlots()));
    UpdateControls();
}

// Starts from the host's present options, so that members without a control keep their values.
void KontaktPlayerOptionsDialog::Store() {
    KontaktOptions options = host_.GetSamplePlayerOptions();
    for (const OptionBox& box : kBoxes)
        options.*box.option = IsButtonChecked(box.id);
    // A limit of 0 or less becomes 1; without the tick the number in the field is ignored.
    options.maxSlots = IsButtonChecked(kHasLimit) ? std::max(GetControlText(kLimit).ToInt(), 1)
                                                  : KontaktOptions::kAllSlots;
    host_.SetSamplePlayerOptions(options);

    PlaybackPreferences& preferences = GetPlaybackPreferences();
    const bool isUsed = IsButtonChecked(kIsUsed);
    // Compares with the old preference and must therefore come before it is overwritten. The
    // message appears only when the use of the player changes.
    if (isUsed != preferences.usesSamplePlayer) ShowMessage(ResId(isUsed ? 4181_text : 4182_text));
    preferences.usesSamplePlayer = isUsed;
    preferences.usesLibraryPlayback = IsButtonChecked(kLibraries);
}

bool KontaktPlayerOptionsDialog::OnCommand(int id, int, HWND) {
    if (id == kHasLimit) LimitSlots();
    if (id == kIsUsed) UpdateControls();
    if (id == IDOK) {
        Store();
        EndModal(true);
    }
    if (id == IDCANCEL) EndModal(false);
    return false;
}
