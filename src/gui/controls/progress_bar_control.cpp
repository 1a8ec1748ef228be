/*
 * Maps positions of any range, or of several stages in turn, onto one platform bar. For stages,
 * the order is SetRange for the whole bar, SetStages, then SetRange at the start of each stage;
 * once the last has begun, a further SetRange sets up the whole bar again.
 */
#include "gui/controls/progress_bar_control.h"

#include "platform/common_controls.h"
#include "platform/window.h"

#include <algorithm>

namespace {

// PBM_SETRANGE packs both limits into 16 bits each.
constexpr int kWidestRange = 65535;

} // namespace

void ProgressBarControl::SetRange(int minimum, int maximum) {
    // The cast matters: with no stages this compares -1 with -1, where an unsigned size would
    // wrap.
    if (stage_ < static_cast<int>(stages_.size()) - 1) {
        if (stage_ >= 0) stageStart_ = stages_[static_cast<size_t>(stage_)];
        ++stage_;
        position_ = stageMinimum_ = minimum;
        stageMaximum_ = maximum;
        return;
    }
    stages_.clear(); // they are all through
    minimum_ = minimum;
    maximum_ = maximum;
    position_ = minimum;
    scale_ = 1;
    int barMaximum = maximum;
    if (maximum > kWidestRange) {
        // A range of 0 to 131070 gets a scale of 0.5, so position 100000 becomes 50000 on the bar.
        scale_ = static_cast<double>(kWidestRange - minimum) / std::max(maximum - minimum, 1);
        barMaximum = kWidestRange;
    }
    SendMessage(handle_, PBM_SETRANGE, 0, MAKELPARAM(minimum, barMaximum));
}

void ProgressBarControl::SetStages(const std::vector<int>& ends) {
    stages_ = ends;
    stages_.push_back(100);
    stage_ = -1;
    stageStart_ = 0;
}

void ProgressBarControl::Advance(int delta) {
    const int position = position_ + delta;
    const int minimum = IsInStage() ? stageMinimum_ : minimum_;
    const int maximum = IsInStage() ? stageMaximum_ : maximum_;
    if (minimum <= position && position <= maximum) SetPosition(position);
}

void ProgressBarControl::SetPosition(int position) {
    if (!IsInStage()) return SetBarPosition(position);
    const int64_t length = int64_t{stageMaximum_} - stageMinimum_;
    const int64_t percent = length ? (int64_t{position} - stageMinimum_) * 100 / length : 0;
    const int end = stages_[static_cast<size_t>(stage_)];
    // With ends 30 and 100, the second stage starts at 30: half of its range gives 30 + 70 * 50 /
    // 100 = 65.
    SetBarPosition(stageStart_ + static_cast<int>((end - stageStart_) * percent / 100));
    // SetBarPosition has just stored the bar's position; Advance needs the stage's own.
    position_ = position;
}

void ProgressBarControl::SetBarPosition(int position) {
    position_ = position;
    const int onBar = minimum_ + static_cast<int>((position - minimum_) * scale_);
    SendMessage(handle_, PBM_SETPOS, static_cast<WPARAM>(onBar), 0);
}
