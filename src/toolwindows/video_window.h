/*
 * Declares a tool window that is itself the receiver of transport, time code, control, full screen
 * and timer callbacks, through private bases that outsiders can't use. The public methods choose
 * visibility, view and size, while the callbacks bring in times and states. Both sides meet in the
 * score and clip pointers, which AttachScore sets together from what the host finds.
 */
#pragma once

#include "gui/application/gui_timer.h"
#include "gui/video/full_screen_movie_window.h"
#include "gui/video/video_clip.h"
#include "playback/player/time_code_sender.h"
#include "toolwindows/transport_host.h"
#include "toolwindows/vellomar_tool_window.h"
#include "toolwindows/video_controller.h"

// Shows the film of the score in front, in step with the music: where the playback line stands, and
// as it plays.
class VideoWindow : public VellomarToolWindow,
                    private TransportHostCallback,
                    private TimeCodeReceiver,
                    private VideoControllerCallback,
                    private CustomSliderCallback,
                    private FullScreenMovieCallback,
                    private TimerCallback {
public:
    explicit VideoWindow(ToolWindowHost& host);
    ~VideoWindow() override;

    void SetSizeMode(VideoClip::Zoom zoom);
    void EnterFullScreen();

    void Show() override;
    void Hide() override;
    void ActiveViewChanged(ScoreView* view) override;
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void FilmChanged() override;
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void TransportChanged(const TransportState& state) override;
    void PlayPositionChanged() override;

    void OnPlayStarted(int64_t time) override;
    // Late codes are treated like the others.
    void OnTimeCode(int64_t time, bool isLate) override;
    void OnRunning(bool isRunning) override;
    void OnSpeedFactor(float factor) override;

    void VideoButtonPressed() override;
    void VideoPositionChanged(int position) override;
    // The position has been passed on during the drag, so only the focus is left to give back.
    void VideoPositionDragEnded() override { ReturnFocus(); }
    void OnSliderDragStarted(CustomSlider* slider) override { OnSliderValueChanged(slider); }
    void OnSliderValueChanged(CustomSlider* slider) override;
    void OnSliderDragEnded(CustomSlider* slider) override;
    void FullScreenEnded() override;
    void OnTimer(GuiTimer* timer) override;

    void AttachScore();
    void Arrange();
    void ShowTime(int64_t time); // on the score's clock
    bool IsPlayed() const;       // the score in front
    void StartClip();
    void StopClip();
    // Call it only while score_ is set.
    double ToVideoTime(int64_t time) const; // ms

    TransportHost& transport_;
    // Null without a view, or when the host finds no score for it; clip_ is null then too.
    OpenScore* score_ = nullptr; // in front
    VideoClip* clip_ = nullptr;  // its film
    VideoClip::Zoom zoom_ = VideoClip::kFull;
    // In client pixels. Arrange sets it, and painting and the timer's redraws use it.
    RECT picture_{};
    VideoController controller_;
    CustomSlider volume_;
    FullScreenMovieWindow fullScreen_;
    // ShowTime starts it and OnTimer ends it once the film has stopped moving.
    OwnedTimer timer_; // while there are pictures to come
};
