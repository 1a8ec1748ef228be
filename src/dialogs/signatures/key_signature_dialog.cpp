/*
 * Lets the user pick a key from two lists, one of sharps and one of flats. The base class keeps
 * the choice and the mode; this dialog adds the buttons and closes with true only if a key is
 * chosen.
 */
#include "dialogs/signatures/key_signature_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

enum Control {
    kMajor = 1000,
    kMinor = 1001,
    kSharpKeys = 15402,
    kFlatKeys = 15404,
    kNoDoubleBarline = 15405,
    kOneStaffOnly = 15406,
};

constexpr int kRowHeight = 45; // pixels

} // namespace

KeysignatureDialog::KeysignatureDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(680_dialog), parent), music_(music) {}

void KeysignatureDialog::OnMeasureItem(int, int&, int& height) {
    height = kRowHeight;
}

void KeysignatureDialog::BuildControls() {
    MakeLists(this, kSharpKeys, kFlatKeys, music_);
    CheckButton(kMajor, IsMajor());
    CheckButton(kMinor, !IsMajor());
}

void KeysignatureDialog::OnListViewDoubleClicked(ListViewControl*) {
    Accept();
}

void KeysignatureDialog::Accept() {
    // The box is worded the other way round: ticked means no double barline.
    hasDoubleBarline_ = !IsButtonChecked(kNoDoubleBarline);
    isOneStaffOnly_ = IsButtonChecked(kOneStaffOnly);
    EndModal(HasChoice());
}

bool KeysignatureDialog::OnCommand(int id, int code, HWND control) {
    // The state of the major button is enough, as minor is simply its opposite. SetMajor uses both
    // lists, so MakeLists must have run.
    if (id == kMajor || id == kMinor) SetMajor(IsButtonChecked(kMajor));
    return GuiDialog::OnCommand(id, code, control);
}
