/*
 * Puts the score's name in the title, offers two updates in boxes and opens the dialog for the
 * looks from a button. Filling and storing the boxes is left to the base class.
 */
#include "dialogs/files/update_score_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/files/update_score_appearance_options_dialog.h"

namespace {

constexpr int kLooks = 1015;

constexpr UpdateBox kBoxes[] = {
    {1017, ScoreUpdateOptions::ResetSounds, 1018},
    {1016, ScoreUpdateOptions::CreateVirtualParts, 1019},
};

} // namespace

UpdateScoreDialog::UpdateScoreDialog(GuiWindow* parent, ScoreUpdateOptions& options,
                                     uint32_t fileVersion, const Music& music,
                                     const String& scoreName)
    : UpdateOptionsDialog(ResId(1900_dialog), parent, kBoxes, options, fileVersion, music),
      scoreName_(scoreName) {}

void UpdateScoreDialog::BuildControls() {
    SetText(GetText() + u": " + scoreName_);
    UpdateOptionsDialog::BuildControls();
}

bool UpdateScoreDialog::OnCommand(int id, int code, HWND control) {
    // The inner dialog writes to the same options on its own OK, so its choices stay even if this
    // dialog is cancelled.
    if (id == kLooks)
        UpdateScoreAppearanceOptionsDialog(this, GetOptions(), GetFileVersion(), GetMusic())
            .DoModal();
    return UpdateOptionsDialog::OnCommand(id, code, control);
}
