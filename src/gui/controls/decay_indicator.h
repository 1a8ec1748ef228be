#pragma once

#include "gui/application/gui_timer.h"
#include "gui/controls/image_list_control.h"

// Lights up and fades: falls back through the pictures of a list.
class DecayIndicator : public ImageListControl, TimerCallback {
public:
    // Takes the place of the dialog's control with that id, unless it is -1. The fall time, in
    // milliseconds, is from the last picture to the first.
    DecayIndicator(EventWindow* dialog, int id, const ImageList& list, int pictureCount,
                   int fallTime);

    void Trigger(int picture);

private:
    void OnTimer(GuiTimer* timer) override;

    int pictureCount_;
    int interval_;
    OwnedTimer timer_; // null while nothing falls
};
