/*
 * Keeps a film in step with a score: times from the play position, edits and the player's time
 * codes go to ShowTime, which converts them to film milliseconds, syncs the clip and starts a
 * timer that fetches pictures. AttachScore picks the score and clip when the view or the film
 * changes, and StartClip and StopClip follow the window's visibility. Changes of size go through
 * Arrange, which fits the picture, places the controls below it and then sizes the window. The
 * constructor registers for transport and time code callbacks last, and the destructor takes both
 * back first.
 */
#include "toolwindows/video_window.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/time_text.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "playback/player/midi_play.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "texts/commands.h"
#include "texts/tool_windows.h"
#include "toolwindows/tool_window_host.h"
#include "toolwindows/transport_slider.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"

#include <algorithm>

namespace {

enum Control { kController = 1, kVolume };

constexpr int kGap = 4; // pixels
constexpr int kVolumeWidth = 70;
constexpr SIZE kEmptySize{320, 180}; // without a film
constexpr int kLeastWidth = 200;

constexpr int kFrame = 20; // ms between looks for a new picture
constexpr int kLoudest = 100;
constexpr int kUsualVolume = 50;

constexpr double kTimesPerMs = kTimePerSecond / 1000.0;

} // namespace

VideoWindow::VideoWindow(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Video,
                                .settingsName = u"VideoWindow",
                                .size = {200, 200},
                                .horizontal = WindowAnchors::Centre,
                                .vertical = WindowAnchors::Top}),
      transport_(host.GetTransport()), controller_(this, *this, kController),
      volume_(this, this, kVolume, GetTransportTrack(0, kLoudest), kUsualVolume,
              kTransportSliderPictures, kTransportSliderPictures),
      fullScreen_(host.GetFrame(), *this) {
    SetText(ResId(Texts::Video).GetString());
    volume_.SetText(ResId(Texts::Volume).GetString());
    volume_.SetToolTip(false);
    Arrange();
    // By now the members are built and laid out, so a callback finds them complete.
    transport_.AddTransportListener(*this);
    transport_.GetPlayer().GetTimeCodeSender().AddReceiver(*this);
}

VideoWindow::~VideoWindow() {
    // This runs before any member is destroyed, so no callback can reach a controller or clip
    // window that is gone.
    transport_.GetPlayer().GetTimeCodeSender().RemoveReceiver(*this);
    transport_.RemoveTransportListener(*this);
}

// --- The film -----------------------------------------------------------------------------------

void VideoWindow::ActiveViewChanged(ScoreView* view) {
    VellomarToolWindow::ActiveViewChanged(view);
    fullScreen_.SetKeyTarget(GetKeyTarget());
    AttachScore();
}

void VideoWindow::FilmChanged() {
    AttachScore();
}

void VideoWindow::AttachScore() {
    score_ = GetView() ? GetHost().FindScore(*GetView()) : nullptr;
    VideoClip* const clip = score_ ? GetHost().GetFilm(*score_) : nullptr;
    const int volume =
        score_ ? score_->GetMusic().GetPlaybackData().video.GetVolumePercent() : kUsualVolume;
    volume_.SetValue(volume);
    // The same clip, or none as before, keeps its layout and any full screen; only its time is
    // brought up to date.
    if (clip == clip_) return StartClip();
    // Both calls need clip_ to be the old clip still: after the assignment below, StopClip would
    // stop the new one and the old one would run on.
    StopClip();
    FullScreenEnded();
    clip_ = clip;
    // The player takes a share of one: 50 percent becomes 0.5.
    if (clip_) clip_->GetPlayer().SetVolume(static_cast<double>(volume) / kLoudest);
    Arrange();
    Invalidate();
    StartClip();
}

void VideoWindow::SetSizeMode(VideoClip::Zoom zoom) {
    // Full screen has to end before the new zoom is stored, because FullScreenEnded sets zoom_
    // back to kFull.
    FullScreenEnded();
    zoom_ = zoom;
    Arrange();
    Invalidate();
}

// The picture, then the controls. Films that are larger than the screen are made smaller.
void VideoWindow::Arrange() {
    const RECT area = GetWorkArea();
    // The whole window less its client area is the border and title. Taking that, the controller
    // and a gap from the work area leaves what the picture alone may fill.
    const RECT room{0, 0, area.right - area.left - (GetWidth() - GetClientRectangle().right),
                    area.bottom - area.top - (GetHeight() - GetClientRectangle().bottom) -
                        VideoController::kHeight - kGap};
    SIZE size = clip_ ? clip_->GetDisplaySize(zoom_) : kEmptySize;
    if (size.cx > room.right || size.cy > room.bottom) {
        const RECT fitting = FitPicture(size, room);
        size = {fitting.right - fitting.left, fitting.bottom - fitting.top};
    }
    // A narrow picture is centred in the least width, so that the controls still fit: one of 120
    // pixels gets 40 on either side.
    const int width = std::max<int>(size.cx, kLeastWidth);
    const int left = (width - size.cx) / 2;
    picture_ = {left, 0, left + size.cx, size.cy};
    if (clip_) clip_->GetPlayer().SetPictureSize(size);

    const int top = size.cy + kGap / 2;
    controller_.SetPosition(kGap, top);
    // Three gaps: before the controller, between it and the slider, and after the slider. At a
    // width of 320 the controller takes 4 to 242 and the slider 246 to 316.
    controller_.SetWidth(width - kVolumeWidth - 3 * kGap);
    volume_.SetBounds(width - kVolumeWidth - kGap,
                      top + (VideoController::kHeight - kTransportSliderHeight) / 2, kVolumeWidth,
                      kTransportSliderHeight);
    // The two half gaps above and below the controls add up to the one kGap that was taken from
    // the room.
    SetClientSize(width, top + VideoController::kHeight + kGap / 2);
    if (IsVisible()) KeepOnScreen();
}

void VideoWindow::OnPaint(WindowPaintSurface& surface) {
    const RECT all = GetClientRectangle();
    // Black covers the full width, not just the picture, for the strips beside a narrow film.
    surface.FillRect(RECT{all.left, all.top, all.right, picture_.bottom}, GuiColors::Black);
    surface.FillRect(RECT{all.left, picture_.bottom, all.right, all.bottom}, kTransportFace);
    if (clip_) clip_->GetPlayer().Draw(surface, picture_);
}

// --- Time ---------------------------------------------------------------------------------------

double VideoWindow::ToVideoTime(int64_t time) const {
    // Needs a score, which callers make sure of: ShowTime tests score_, and a clip is only
    // attached together with one.
    return static_cast<double>(score_->GetMusic().GetPlaybackData().video.ToVideoTime(time)) /
           kTimesPerMs;
}

void VideoWindow::Show() {
    const bool wasVisible = IsVisible();
    VellomarToolWindow::Show();
    // While hidden, ShowTime and OnPlayStarted do nothing, so the film has to catch up here. A
    // window that was already showing is not cued again.
    if (!wasVisible && IsVisible()) StartClip();
}

// Nobody wants to hear a film that doesn't show.
void VideoWindow::Hide() {
    VellomarToolWindow::Hide();
    StopClip();
}

// Another score can go on playing.
bool VideoWindow::IsPlayed() const {
    return transport_.IsPlaying() && transport_.GetPlayedScore() == score_;
}

void VideoWindow::StartClip() {
    if (!score_ || !IsVisible()) return;
    const int64_t time = score_->GetCurrentPosition()->time;
    // In the middle of playing, the film is cued and started from the current time; otherwise it
    // just shows the picture there.
    if (IsPlayed())
        OnPlayStarted(time);
    else
        ShowTime(time);
}

void VideoWindow::StopClip() {
    if (clip_) clip_->GetPlayer().Stop();
}

void VideoWindow::ShowTime(int64_t time) {
    if (!score_ || !IsVisible()) return;
    // The controller follows the score even without a film, so this comes before the test for a
    // clip.
    controller_.ShowPosition(
        GetShareOfScore(*score_->GetScoreDataCache(), time, VideoController::kWholePosition));
    if (!clip_) return;
    clip_->GetPlayer().Sync(ToVideoTime(time));
    // Time codes come here again and again during playing; a timer that runs already is kept.
    if (timer_) return;
    timer_ = GuiTimer::Start(kFrame, *this);
}

void VideoWindow::OnTimer(GuiTimer*) {
    // Asked before a picture is taken: if the film comes to rest between the two calls, the timer
    // lives for one more look and the last picture isn't missed.
    const bool isMoving = clip_ && IsVisible() && clip_->GetPlayer().IsMoving();
    if (clip_ && clip_->GetPlayer().TakePicture()) {
        if (fullScreen_.IsVisible())
            fullScreen_.PictureChanged();
        else
            Redraw(picture_, false);
    }
    // The next ShowTime with a clip starts a timer again.
    if (!isMoving) timer_.reset();
}

void VideoWindow::PlayPositionChanged() {
    if (score_) ShowTime(score_->GetCurrentPosition()->time);
}

// The film may begin at another time now.
void VideoWindow::ViewChanged(ScoreView&, const EditContext* edit) {
    // During playing the time codes set the film's time, so edits needn't.
    if (edit && !transport_.IsPlaying()) PlayPositionChanged();
}

void VideoWindow::TransportChanged(const TransportState& state) {
    controller_.ShowPlaying(state.isPlaying);
}

// The music sounds a moment later: the film begins with its first time code.
void VideoWindow::OnPlayStarted(int64_t time) {
    if (!clip_ || !IsVisible() || transport_.GetPlayedScore() != score_) return;
    // The transport counts in percent, the player in a factor: 50 becomes 0.5.
    const double speed = transport_.GetTransportState().speedPercent / 100.0;
    // Time and speed are set before Play, so that the film doesn't set off from where it last
    // stood.
    clip_->GetPlayer().Cue(ToVideoTime(time), speed);
    ShowTime(time);
    clip_->GetPlayer().Play();
}

void VideoWindow::OnTimeCode(int64_t time, bool) {
    if (transport_.GetPlayedScore() == score_) ShowTime(time);
}

void VideoWindow::OnRunning(bool isRunning) {
    if (!clip_ || !IsVisible()) return;
    // Stopping comes before the test of the score: a film is halted whichever score was playing,
    // but only started for its own.
    if (!isRunning) return StopClip();
    if (transport_.GetPlayedScore() != score_) return;
    clip_->GetPlayer().Play();
}

void VideoWindow::OnSpeedFactor(float factor) {
    if (clip_) clip_->GetPlayer().SetRate(factor);
}

// --- What the user does -------------------------------------------------------------------------

void VideoWindow::VideoButtonPressed() {
    if (GetView()) DoViewCommand(*GetView(), Command::PlayOrStop);
    // The button shows what the transport does, not that it was pressed: without a view the press
    // starts nothing.
    controller_.ShowPlaying(transport_.GetTransportState().isPlaying);
    ReturnFocus();
}

void VideoWindow::VideoPositionChanged(int position) {
    // The position can't be dragged during playing.
    if (!score_ || transport_.IsPlaying()) return;
    transport_.SetTime(
        GetTimeOfShare(*score_->GetScoreDataCache(), position, VideoController::kWholePosition));
}

void VideoWindow::OnSliderValueChanged(CustomSlider* slider) {
    if (clip_) clip_->GetPlayer().SetVolume(static_cast<double>(slider->GetValue()) / kLoudest);
}

// It is no step to undo, but is saved with the score.
void VideoWindow::OnSliderDragEnded(CustomSlider* slider) {
    ReturnFocus();
    if (!score_) return;
    VideoSettings& video = score_->GetMusic().GetPlaybackData().video;
    // A drag that ends at the stored volume doesn't mark the score as modified.
    if (video.GetVolumePercent() == slider->GetValue()) return;
    video.SetVolumePercent(slider->GetValue());
    score_->GetScore().SetModified(true);
}

void VideoWindow::EnterFullScreen() {
    if (!clip_) return;
    fullScreen_.ShowClip(*clip_);
}

void VideoWindow::FullScreenEnded() {
    // AttachScore and SetSizeMode call this whether or not the film fills the screen. Without this
    // return they would lose the chosen zoom.
    if (!fullScreen_.IsVisible()) return;
    fullScreen_.HideClip();
    zoom_ = VideoClip::kFull;
    Arrange(); // and pictures of that size again
    Invalidate();
    ReturnFocus();
}
