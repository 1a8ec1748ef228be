/*
 * Shows a picture that falls step by step to the first one. Trigger sets the picture and starts a
 * timer; each tick goes one lower, and the tick that finds picture 0 stops it.
 */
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

// Five pictures have four steps, so a fall time of 400 gives an interval of 100. A single picture
// counts as one step, to avoid dividing by zero.
DecayIndicator::DecayIndicator(EventWindow* dialog, int id, const ImageList& list, int pictureCount,
                               int fallTime)
    : ImageListControl(dialog, &list, id, PlaceOf(*dialog, id).x, PlaceOf(*dialog, id).y,
                       list.GetImageWidth(), list.GetImageHeight()),
      pictureCount_(pictureCount), interval_(fallTime / std::max(pictureCount - 1, 1)) {}

void DecayIndicator::Trigger(int picture) {
    timer_.reset();
    SetImage(std::min(picture, pictureCount_ - 1));
    timer_ = GuiTimer::Start(interval_, *this);
}

void DecayIndicator::OnTimer(GuiTimer* timer) {
    // A tick from a timer that Trigger has replaced must not shorten the new fall.
    if (timer != timer_.get()) return;
    if (GetImage() > 0)
        SetImage(GetImage() - 1);
    else
        timer_.reset();
}
