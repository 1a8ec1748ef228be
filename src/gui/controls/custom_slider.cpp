/*
 * Draws a slider from bitmaps and turns mouse positions into values, and values back into thumb
 * positions. A press captures the mouse and starts a drag, moves change the value and tell the
 * callback, and a release, a lost capture or the end of the window leads to EndDrag. ValueAt and
 * PixelOf undo each other apart from rounding, so they have to change together. New values and
 * looks only invalidate the window; painting draws the track first and the thumb over it.
 */
#include "gui/controls/custom_slider.h"

#include "graphics/gui_bitmap.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/window_classes.h"
#include "platform/window.h"

#include <algorithm>
#include <cstdlib>

namespace {

SIZE SizeOf(const GuiBitmap& bitmap) {
    int width = 0, height = 0;
    bitmap.GetSize(width, height);
    return {width, height};
}

void Draw(GraphicSurface& surface, const GuiBitmap& bitmap, int x, int y, SIZE size) {
    surface.DrawBitmap(bitmap, x, y, 0, 0, size.cx, size.cy);
}

} // namespace

CustomSlider::CustomSlider(EventWindow* parent, CustomSliderCallback* callback, int id,
                           const Track& track, int value, const SliderPictures& pictures,
                           const SliderPictures& otherPictures)
    : GuiControlWindow(parent, id, NoWindowYet()), callback_(callback), track_(track),
      value_(value), pictures_{pictures, otherPictures} {
    // The window is created last, when the members that its message handlers read are set.
    const RECT& place = track.place;
    CreateControl(kCustomSliderClass, String(), WS_CHILD | WS_VISIBLE, place.left, place.top,
                  place.right - place.left, place.bottom - place.top);
}

// Only OnMouseMove applies the snap; a press or SetValue keeps the exact value.
void CustomSlider::SetSnap(int value, int tolerance) {
    snapValue_ = value;
    snapTolerance_ = tolerance;
}

// The value is stored as given, even outside the range, and OnSliderValueChanged is not called.
// PixelOf limits only where the thumb is drawn.
void CustomSlider::SetValue(int value) {
    value_ = value;
    Invalidate();
}

void CustomSlider::UseOtherPictures(bool isOn) {
    look_ = isOn;
    Invalidate();
}

void CustomSlider::SetBounds(int x, int y, int width, int height) {
    GuiControlWindow::SetBounds(x, y, width, height);
    // Extent reads the stored place, not the window, so without this the mapping between pixels
    // and values would keep the old size.
    track_.place = {x, y, x + width, y + height};
}

int CustomSlider::Extent() const {
    const RECT& place = track_.place;
    return track_.isVertical ? place.bottom - place.top : place.right - place.left;
}

// The thumb's middle follows the mouse. With 120 pixels, a thumb of 20 and values 0 to 100, the
// length is 100 and half is 10: x = 60 gives 50, and x = 0 gives -10, clamped to 0. On a vertical
// track y = 10 gives 100, the maximum.
int CustomSlider::ValueAt(int x, int y) const {
    const int length = TrackLength();
    // A thumb as long as the track has no way to go, and the division below would be by zero.
    if (length <= 0) return track_.minimum;
    const int half = track_.thumbSize / 2;
    const int along = track_.isVertical ? length + half - y : x - half;
    const int value = along * (track_.maximum - track_.minimum) / length + track_.minimum;
    return std::clamp(value, track_.minimum, track_.maximum);
}

// On the track of 120 pixels with a thumb of 20 and values 0 to 100, 80 lies at 10 + 80 = 90, or
// at 10 + 100 - 80 = 30 if vertical. An empty range puts the thumb at the minimum's end.
int CustomSlider::PixelOf(int value) const {
    const int length = std::max(TrackLength(), 0);
    const int half = track_.thumbSize / 2;
    const int range = track_.maximum - track_.minimum;
    const int along = range > 0 ? (value - track_.minimum) * length / range : 0;
    const int kept = std::clamp(along, 0, length);
    return track_.isVertical ? half + length - kept : half + kept;
}

void CustomSlider::OnMouseDown(int, KeyCode, int x, int y) {
    isDragging_ = true;
    // With the mouse captured, moves and the release arrive even when the pointer has left the
    // slider.
    CaptureMouse();
    SetValue(ValueAt(x, y));
    if (callback_) callback_->OnSliderDragStarted(this);
}

void CustomSlider::OnMouseMove(int, KeyCode, int x, int y) {
    if (!isDragging_) return;
    value_ = ValueAt(x, y);
    // The distance must be below the tolerance: with a snap at 50 and a tolerance of 3, 48 to 52
    // become 50 and 47 stays.
    if (std::abs(value_ - snapValue_) < snapTolerance_) value_ = snapValue_;
    Invalidate(true);
    if (callback_) callback_->OnSliderValueChanged(this);
}

void CustomSlider::OnMouseUp(int, KeyCode, int, int) {
    EndDrag();
}

void CustomSlider::EndDrag() {
    if (!isDragging_) return;
    // Cleared before the mouse is released, because losing the capture sends WM_CAPTURECHANGED,
    // which leads back here. The callback is thus told once per drag.
    isDragging_ = false;
    ReleaseMouse();
    if (callback_) callback_->OnSliderDragEnded(this);
}

// A drag ends with the button, or when something else takes the mouse or the window away.
LRESULT CustomSlider::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                    bool& callDefault) {
    if (message == WM_CAPTURECHANGED || message == WM_DESTROY) EndDrag();
    return GuiControlWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}

void CustomSlider::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    if (client.right == 0 && client.bottom == 0) return;
    DrawTrack(surface);
    DrawThumb(surface);
}

void CustomSlider::DrawTrack(GraphicSurface& surface) const {
    const SliderPictures& pictures = pictures_[look_];
    const RECT client = GetClientRectangle();
    if (pictures.background.IsSet())
        return surface.StretchBitmap(GetCachedBitmap(pictures.background), 0, 0, client.right,
                                     client.bottom);
    const GuiBitmap& start = GetCachedBitmap(pictures.start);
    const GuiBitmap& middle = GetCachedBitmap(pictures.middle);
    const GuiBitmap& end = GetCachedBitmap(pictures.end);
    const SIZE startSize = SizeOf(start), middleSize = SizeOf(middle), endSize = SizeOf(end);
    Draw(surface, start, 0, 0, startSize);
    const int step = track_.isVertical ? middleSize.cy : middleSize.cx;
    // The end picture begins here, and the middle ones fill the gap before it, the last one cut to
    // fit. With a start of 10, a middle of 20, an end of 10 and an extent of 75, they lie at 10,
    // 30 and 50, the last 15 long. A middle picture without size is skipped, or the loop would not
    // end.
    const int last = Extent() - (track_.isVertical ? endSize.cy : endSize.cx);
    for (int at = track_.isVertical ? startSize.cy : startSize.cx; step > 0 && at < last;
         at += step) {
        const int length = std::min(step, last - at);
        if (track_.isVertical)
            Draw(surface, middle, 0, at, {middleSize.cx, length});
        else
            Draw(surface, middle, at, 0, {length, middleSize.cy});
    }
    track_.isVertical ? Draw(surface, end, 0, last, endSize) : Draw(surface, end, last, 0, endSize);
}

void CustomSlider::DrawThumb(GraphicSurface& surface) const {
    const RECT client = GetClientRectangle();
    const int across = track_.isVertical ? client.right : client.bottom;
    const int length = track_.thumbLength ? track_.thumbLength : across;
    const int along = PixelOf(value_) - track_.thumbSize / 2;
    // Centres the thumb across the track; one as wide as the slider gets 0.
    const int beside = (across - length) / 2;
    const GuiBitmap& thumb = GetCachedBitmap(pictures_[look_].thumb);
    track_.isVertical ? Draw(surface, thumb, beside, along, {length, track_.thumbSize})
                      : Draw(surface, thumb, along, beside, {track_.thumbSize, length});
}
