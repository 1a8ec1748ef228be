#pragma once

#include "gui/application/gui_timer.h"
#include "gui/custom_control.h"

// A lamp that flashes and fades away.
class ActivityLight : public CustomControl, private TimerCallback {
public:
    static constexpr int kSize = 12; // pixels

    // The number of its picture when it is dark; those below it are ever brighter.
    ActivityLight(EventWindow* parent, int id, int darkPicture, const String& tip);
    ~ActivityLight() override;

    void Flash();
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void OnTimer(GuiTimer* timer) override;

    const int darkPicture_;
    int brightness_ = 0;
    OwnedTimer timer_; // while it shines
};
