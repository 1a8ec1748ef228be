/*
 * Fills a TimeField with the time of the current position and, when accepted, keeps what the field
 * reads. GetTime holds the answer only after that; until then it gives 0.
 */
#include "dialogs/video/hit_point_shift_dialog.h"

#include "core/resources/resource_number.h"
#include "document/score_context.h"
#include "document/score_data_cache.h"
#include "platform/dialogs.h"

namespace {

constexpr int kTime = 5;

} // namespace

HitPointShiftDialog::HitPointShiftDialog(GuiWindow* parent, const ScoreContext& score)
    : GuiDialog(ResId(1912_dialog), parent), score_(score), field_(*this, kTime) {}

void HitPointShiftDialog::BuildControls() {
    field_.Show(score_.GetCurrentPosition()->time, *score_.GetScoreDataCache());
    CentreOnParent();
}

void HitPointShiftDialog::Accept() {
    time_ = field_.Read(score_.GetMusic());
    EndModal(true);
}
