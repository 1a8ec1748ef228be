/*
 * Runs the modal dialog in which a time signature is chosen. The base class gets the control
 * numbers and does the work on the time signature itself; what is added here is the title, a check
 * box remembered from one dialog to the next, the beam groups and the way out. OK ends the dialog
 * only if the base accepts the time, while Cancel still has the typed text read first.
 */
#include "dialogs/signatures/time_signature_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/signatures/beam_groups_dialog.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "texts/dialogs.h"

namespace {

enum Control {
    // The base counts on from here: seven rules are 100 to 106, and seven pictures from
    // kFirstPicture are 108 to 114.
    kFirstRule = 100,
    kOther = 107,
    kFirstPicture = 108,
    kAnnounced = 115,
    kDenominator = 117,
    kNumerator = 118,
    kPickUpLength = 119,
    kHasPickUp = 120,
    kBeamGroups = 3,
};

bool isAnnouncedRemembered = true; // for the next time

} // namespace

TimeSignatureDialog::TimeSignatureDialog(GuiWindow* parent, Music& music, const String& title)
    : GuiDialog(ResId(1230_dialog), parent),
      TimeSignatureDialogsBase(*this, music,
                               {.firstRule = kFirstRule,
                                .firstPicture = kFirstPicture,
                                .other = kOther,
                                .numerator = kNumerator,
                                .denominator = kDenominator,
                                .hasPickUp = kHasPickUp,
                                .pickUpLength = kPickUpLength}),
      title_(title) {}

bool TimeSignatureDialog::IsAnnounced() const {
    // Accept stores the check box there, so the answer holds after the window has gone.
    return isAnnouncedRemembered;
}

bool TimeSignatureDialog::OnInitDialog() {
    if (title_.IsNotEmpty()) SetText(title_);
    MakeTimeControls();
    CheckButton(kAnnounced, isAnnouncedRemembered);
    return false; // the focus is on what is chosen
}

void TimeSignatureDialog::EditBeamGroups() {
    BeamGroupsDialog dialog(this, GetNumeratorText(), GetDenominator());
    dialog.DoModal();
    SetBeamGroups(dialog.GetBeamGroups());
}

void TimeSignatureDialog::Accept() {
    if (!AcceptTime()) return ShowMessage(ResId(Texts::BarTooLong).GetString());
    isAnnouncedRemembered = IsButtonChecked(kAnnounced);
    EndModal(true);
}

bool TimeSignatureDialog::OnCommand(int id, int code, HWND) {
    if (id == IDCANCEL) {
        ReadOther();
        EndModal(false);
    } else if (id == kBeamGroups) {
        EditBeamGroups();
    } else if (id == IDOK || (HandleTimeCommand(id) && id <= kOther && code == BN_DOUBLECLICKED)) {
        // A double click on a rule, or on kOther, counts as OK; the pictures, from 108, are above
        // the limit.
        Accept();
    }
    return false;
}
