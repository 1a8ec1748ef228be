/*
 * Shows a lamp that Flash turns to full brightness and a timer dims step by step. The brightness
 * picks the picture, counted down from the dark one, and the timer runs only until it reaches 0.
 */
#include "toolwindows/activity_light.h"

#include "core/resources/res_id.h"
#include "graphics/gui_bitmap.h"
#include "gui/surfaces/window_paint_surface.h"

#include <utility>

namespace {

constexpr int kBrightest = 4;
constexpr int kFadeTime = 400; // ms

} // namespace

ActivityLight::ActivityLight(EventWindow* parent, int id, int darkPicture, const String& tip)
    : CustomControl(parent, String(), id, 0, 0, kSize, kSize), darkPicture_(darkPicture) {
    SetText(tip);
    SetToolTip(false);
}

ActivityLight::~ActivityLight() = default;

void ActivityLight::Flash() {
    if (!IsVisible()) return;
    if (std::exchange(brightness_, kBrightest) != kBrightest) Invalidate();
    // A running timer isn't restarted, so the first step after a new flash can come early. A step
    // takes 400 / 4 = 100 ms.
    if (timer_) return;
    timer_ = GuiTimer::Start(kFadeTime / kBrightest, *this);
}

void ActivityLight::OnTimer(GuiTimer*) {
    // The timer has to stop at 0, as another tick would pick a picture beyond the dark one.
    if (--brightness_ == 0) timer_.reset();
    Invalidate();
}

void ActivityLight::OnPaint(WindowPaintSurface& surface) {
    surface.DrawBitmap(GetCachedBitmap(ResId(darkPicture_ - brightness_)), 0, 0, 0, 0, kSize,
                       kSize);
}
