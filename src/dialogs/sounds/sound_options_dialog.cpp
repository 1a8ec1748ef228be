/*
 * Shows a copy of the listing options as buttons and reads them back on OK. Accept changes only
 * that copy and ends the dialog with true; the caller then fetches it with GetOptions. If the
 * dialog ends otherwise, the copy is as it was passed in.
 */
#include "dialogs/sounds/sound_options_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

enum Control { kFrom0 = 3212, kFrom1 = 3213, kShortNames = 3232 };

struct ModeButton {
    int id;
    SoundListMode mode;
};
// Pairs each button with its mode explicitly, since the ids don't follow the order of the modes:
// 3205 is ByProgram, 3206 ByBank.
constexpr ModeButton kModeButtons[] = {{3204, SoundListMode::ByGroup},
                                       {3206, SoundListMode::ByBank},
                                       {3205, SoundListMode::ByProgram},
                                       {3207, SoundListMode::ByInstrument}};

} // namespace

SoundOptionsDialog::SoundOptionsDialog(GuiWindow* parent, const Options& options)
    : GuiDialog(ResId(3331_dialog), parent), options_(options) {}

void SoundOptionsDialog::BuildControls() {
    for (const ModeButton& button : kModeButtons)
        CheckButton(button.id, button.mode == options_.mode);
    CheckButton(options_.programNumbersFrom0 ? kFrom0 : kFrom1, true);
    CheckButton(kShortNames, options_.usesShortNames);
    CentreOnParent();
}

void SoundOptionsDialog::Accept() {
    // If no button is checked, the mode stays what it was.
    for (const ModeButton& button : kModeButtons)
        if (IsButtonChecked(button.id)) options_.mode = button.mode;
    // kFrom1 needn't be read: when kFrom0 is clear, counting is from 1.
    options_.programNumbersFrom0 = IsButtonChecked(kFrom0);
    options_.usesShortNames = IsButtonChecked(kShortNames);
    EndModal(true);
}
