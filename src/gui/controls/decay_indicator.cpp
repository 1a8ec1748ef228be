#include "gui/controls/decay_indicator.h"

#include "gui/surfaces/image_list.h"

#include <algorithm>
#include <utility>

namespace {

POINT PlaceOf(const EventWindow& dialog, int id) {
    const GuiWindow control(dialog, id);
    if (id == -1 || !control.GetHandle()) return {};
    const RECT area = control.GetRectInParent();
    return {area.left, area.top};
}

} // namespace

DecayIndicator::DecayIndicator(EventWindow* dialog, int id, const ImageList& list, int pictureCount,
                               int fallTime)
    : ImageListControl(dialog, &list, id, PlaceOf(*dialog, id).x, PlaceOf(*dialog, id).y,
                       list.GetImageWidth(), list.GetImageHeight()),
      pictureCount_(pictureCount), interval_(fallTime / std::max(pictureCount - 1, 1)) {}

DecayIndicator::~DecayIndicator() {
    StopTimer();
}

void DecayIndicator::StopTimer() {
    GuiTimer::Delete(std::exchange(timer_, nullptr));
}

void DecayIndicator::Trigger(int picture) {
    StopTimer();
    SetImage(std::min(picture, pictureCount_ - 1));
    timer_ = new GuiTimer(interval_);
    timer_->AddListener(this);
}

void DecayIndicator::OnTimer(GuiTimer* timer) {
    if (timer != timer_) return;
    if (GetImage() > 0)
        SetImage(GetImage() - 1);
    else
        StopTimer();
}
