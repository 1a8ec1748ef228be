/*
 * Joins a play button and a position slider into one bar and passes what the user does to the
 * callback. The bar plays nothing itself and keeps only whether a drag is going on; the owner
 * tells it what to show through ShowPlaying and ShowPosition.
 */
#include "toolwindows/video_controller.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "gui/surfaces/window_paint_surface.h"
#include "texts/commands.h"
#include "texts/tool_windows.h"
#include "toolwindows/transport_slider.h"

namespace {

enum Control { kButton = 1, kPosition };

constexpr int kGap = 4; // pixels

ButtonPictures GetButtonPictures() {
    const GuiBitmap& up = GetCachedBitmap(ResId(3201_picture));
    return {up, GetCachedBitmap(ResId(3206_picture)), up, up};
}

} // namespace

// Starts one pixel wide, so the owner must call SetWidth to lay out the slider. The button has no
// listener; its click arrives in OnCommand.
VideoController::VideoController(EventWindow* window, VideoControllerCallback& callback, int id)
    : CustomControl(window, String(), id, 0, 0, 1, kHeight), callback_(callback),
      button_(this, nullptr, kButton, 0, 0, BitmapButton::kPush, GetButtonPictures()),
      position_(this, this, kPosition, GetTransportTrack(0, kWholePosition), 0,
                kTransportSliderPictures, kTransportSliderPictures) {
    button_.SetText(ResId(Texts::PlayOrStop).GetString());
    button_.SetToolTip(false);
    position_.SetText(ResId(Texts::PlaybackPosition).GetString());
    position_.SetToolTip(false);
}

void VideoController::SetWidth(int width) {
    SetSize(width, kHeight);
    // The slider takes what the button leaves: a bar of 300 with a button of 34 gives it 262, from
    // 38 on.
    const int left = button_.GetWidth() + kGap;
    position_.SetBounds(left, (kHeight - kTransportSliderHeight) / 2, width - left,
                        kTransportSliderHeight);
}

void VideoController::ShowPosition(int position) {
    if (!isDragging_) position_.SetValue(position);
}

void VideoController::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), kTransportFace);
}

bool VideoController::OnCommand(int id, int, HWND) {
    if (id != kButton) return false;
    callback_.VideoButtonPressed();
    return true;
}

void VideoController::OnSliderDragStarted(CustomSlider* slider) {
    isDragging_ = true;
    callback_.VideoPositionDragStarted();
    // Comes after the start was reported, so the callback hears of start, change and end in that
    // order.
    OnSliderValueChanged(slider);
}

void VideoController::OnSliderValueChanged(CustomSlider* slider) {
    callback_.VideoPositionChanged(slider->GetValue());
}

void VideoController::OnSliderDragEnded(CustomSlider*) {
    // Cleared first, so that a ShowPosition from within the callback already takes effect.
    isDragging_ = false;
    callback_.VideoPositionDragEnded();
}
