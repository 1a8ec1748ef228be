/*
 * Fills the boxes from the options when the dialog opens and writes them back only on OK, so
 * Cancel leaves the options as they were. A derived class supplies the table of boxes.
 */
#include "dialogs/files/update_options_dialog.h"

#include "platform/dialogs.h"

UpdateOptionsDialog::UpdateOptionsDialog(const ResId& dialogTemplate, GuiWindow* parent,
                                         std::span<const UpdateBox> boxes,
                                         ScoreUpdateOptions& options, uint32_t fileVersion,
                                         const Music& music)
    : GuiDialog(dialogTemplate, parent), boxes_(boxes), options_(options),
      fileVersion_(fileVersion), music_(music) {}

void UpdateOptionsDialog::BuildControls() {
    for (const UpdateBox& box : boxes_) {
        const bool isUseful = !IsScoreUpToDate(box.update, fileVersion_, music_);
        // A grey box still shows its stored choice, because OK reads it like the others.
        CheckButton(box.id, options_.Has(box.update));
        EnableControl(box.id, isUseful);
        if (box.explanation) EnableControl(box.explanation, isUseful);
    }
    CentreOnParent();
}

bool UpdateOptionsDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK)
        for (const UpdateBox& box : boxes_)
            options_.Set(box.update, IsButtonChecked(box.id));
    // The modal result is true for OK and false for Cancel; other ids leave the dialog open.
    if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
    return false;
}
