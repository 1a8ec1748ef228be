/*
 * Runs the dialog as a thin layer over the list control, which holds its own copy of the hit
 * points. The buttons change only that copy; the score is written once, in Store, when OK arrives
 * while no cell is being edited. Cancel skips Store, so the copy goes with the dialog.
 */
#include "dialogs/video/hit_point_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/video/hit_point_list_control.h"
#include "dialogs/video/hit_point_shift_dialog.h"
#include "document/score_context.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "texts/video.h"

namespace {

enum Control {
    kAdd = 3,
    kDelete,
    kShift,
    kDeleteAll,
    kList = 100,
    kShowTimeCode = 1007,
    kShowLocation,
    kShowLabel,
};

} // namespace

HitPointDialog::HitPointDialog(GuiWindow* parent, ScoreContext& score)
    : GuiDialog(ResId(1911_dialog), parent), score_(score) {}

// Defined here because the header only declares HitPointListControl, and the unique_ptr needs the
// whole type to delete it.
HitPointDialog::~HitPointDialog() = default;

void HitPointDialog::BuildControls() {
    const VideoSettings& video = score_.GetMusic().GetPlaybackData().video;
    list_ = std::make_unique<HitPointListControl>(this, kList, score_);
    CheckButton(kShowTimeCode, video.ShowsTimeCode());
    CheckButton(kShowLocation, video.ShowsLocation());
    CheckButton(kShowLabel, video.ShowsLabel());
    CentreOnParent();
}

// The list moves only when the inner dialog was accepted.
void HitPointDialog::Shift() {
    HitPointShiftDialog dialog(this, score_);
    if (dialog.DoModal()) list_->ShiftAll(dialog.GetTime());
}

void HitPointDialog::Store() {
    const ScopedEdit edit(score_.GetMusic(), ResId(Texts::ChangeHitPoints));
    VideoSettings& video = score_.GetMusic().GetPlaybackData().video;
    video.SetShowTimeCode(IsButtonChecked(kShowTimeCode), edit);
    video.SetShowLocation(IsButtonChecked(kShowLocation), edit);
    video.SetShowLabel(IsButtonChecked(kShowLabel), edit);
    // The whole list replaces the old one, under the same edit as the three switches, so that one
    // undo brings everything back.
    video.SetHitPoints(list_->GetPoints(), edit);
    edit.Changes().RedrawAllStaves(); // the marks need room over their stave
}

bool HitPointDialog::OnCommand(int id, int, HWND) {
    switch (id) {
    case kAdd:
        list_->AddPoint();
        break;
    case kDelete:
        list_->DeleteSelected();
        break;
    case kShift:
        Shift();
        break;
    case kDeleteAll:
        list_->DeleteAll();
        break;
    case IDOK:
        // Return ends the typing in a cell first.
        if (list_->IsEditing()) {
            // The dialog stays open after this, and a second OK stores the points.
            list_->CommitEdit();
            break;
        }
        Store();
        EndModal(true);
        break;
    case IDCANCEL:
        EndModal(false);
        break;
    }
    return false;
}
