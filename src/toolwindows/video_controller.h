#pragma once

#include "gui/controls/custom_slider.h"
#include "gui/custom_control.h"
#include "gui/toolbar/bitmap_button.h"

class VideoControllerCallback {
public:
    virtual void VideoButtonPressed() {}
    virtual void VideoPositionDragStarted() {}
    virtual void VideoPositionChanged(int /*position*/) {}
    virtual void VideoPositionDragEnded() {}

protected:
    ~VideoControllerCallback() = default;
};

// The bar below a film: a button that plays it, with the score, and a slider that shows where in
// the score it stands.
class VideoController : public CustomControl, private CustomSliderCallback {
public:
    static constexpr int kHeight = 26;
    static constexpr int kWholePosition = 1000;

    VideoController(EventWindow* window, VideoControllerCallback& callback, int id);

    void SetWidth(int width);
    void ShowPlaying(bool isPlaying) { button_.SetDown(isPlaying); }
    void ShowPosition(int position); // unless the user drags it

    void OnPaint(WindowPaintSurface& surface) override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnSliderDragStarted(CustomSlider* slider) override;
    void OnSliderValueChanged(CustomSlider* slider) override;
    void OnSliderDragEnded(CustomSlider* slider) override;

    VideoControllerCallback& callback_;
    BitmapButton button_;
    CustomSlider position_;
    bool isDragging_ = false;
};
