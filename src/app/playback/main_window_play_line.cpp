// The line that shows where playing stands: where it goes, and how the views follow it.

#include "app/playback/vellomar_main_window_play.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score.h"
#include "playback/playback_preferences.h"
#include "score/music.h"
#include "score/options/score_options.h"
#include "score/selection/music_selection_list.h"
#include "texts/editing.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/focus/playback_follow_focus_policy.h"
#include "view/focus/zoom_policies.h"
#include "view/score_view.h"

#include <algorithm>

// --- Moves --------------------------------------------------------------------------------------

void VellomarMainWindowPlay::SetTime(int64_t time) {
    if (!score_) return;
    ScoreDataCache& times = *score_->GetScoreDataCache();
    // The earliest time needn't be 0: with an end of 60000 and a duration of 62000 it is -2000.
    time = std::clamp(time, times.EndTime() - times.Duration(), times.EndTime());
    // Asked before the player stops, as the answer would be lost afterwards.
    const bool wasPlaying = IsPlaying();
    player_.Stop();
    PlayPosition place = times.ScorePositionOfTime(time);
    const PerformanceOrder& order = times.GetOrder();
    // Played bars are indices into the order: with 9 entries, 9 is past the end and becomes 8. The
    // position is then where that last entry ends, which can be before the end of its bar. The
    // time stays as it was clamped.
    if (place.playedBar >= order.GetCount()) { // the end of the music can be a "Fine"
        const PerformanceOrderEntry& last = order.Entries().back();
        const int length = score_->GetMusic().GetBarLength(last.bar);
        place = {order.GetCount() - 1, last.bar, ResolveBarPosition(last.end, 0, length)};
    }
    SetPosition(place, time);
    if (wasPlaying) StartPlaying();
}

void VellomarMainWindowPlay::MoveTo(const PlayPosition& place) {
    // The check is needed here too, because the time is looked up before SetTime can test for a
    // score.
    if (score_) SetTime(score_->GetScoreDataCache()->TimeOfPosition(place));
}

void VellomarMainWindowPlay::GoToStart() {
    MoveTo({1, 1, 0});
}

void VellomarMainWindowPlay::GoToEnd() {
    if (score_ && !IsPlaying()) SetTime(score_->GetScoreDataCache()->EndTime());
}

// Edits can have moved the place since it was chosen.
int64_t VellomarMainWindowPlay::GetLineTime() const {
    const PlaybackPlace& line = *score_->GetCurrentPosition();
    ScoreDataCache& times = *score_->GetScoreDataCache();
    // The stored time is used only if it still leads to the stored position. Otherwise the
    // position counts, and the time is worked out from it.
    const bool isThere = times.ScorePositionOfTime(line.time) == line.position;
    return isThere ? line.time : times.TimeOfPosition(GetPlayPosition());
}

// The time is a distance, negative to go back; SetTime keeps the result within the music. The
// score is tested twice because taking the current view needn't yield one.
void VellomarMainWindowPlay::Step(int64_t time) {
    if (!score_) TakeView(window_.GetCurrentView());
    if (score_) SetTime(GetLineTime() + time);
}

void VellomarMainWindowPlay::PlayFromLine() {
    Stop();
    Play();
}

bool VellomarMainWindowPlay::FindSelectionStart(PlayPosition& place) const {
    SelectionRange range;
    if (!score_ || !score_->GetMusic().GetSelectionList().GetBoundingRange(view_->GetPart(), range))
        return false;
    const int playedBar = score_->GetScoreDataCache()->GetOrder().Find(range.GetStartBar());
    // The selected bar can be one that the performance order leaves out. Then there is no place to
    // play from.
    if (playedBar < 0) return false;
    // A selection can start before the bar's first position: -16 becomes 0.
    place = {playedBar, range.GetStartBar(), std::max<int>(range.GetStartSr(), 0)};
    return true;
}

bool VellomarMainWindowPlay::FollowSelection() {
    TakeView(window_.GetCurrentView());
    PlayPosition place;
    const bool isFound = FindSelectionStart(place);
    if (isFound) MoveTo(place);
    return isFound;
}

void VellomarMainWindowPlay::MoveLineToSelection() {
    if (!FollowSelection()) window_.ShowMessage(ResId(Texts::SelectSomething).GetString());
}

void VellomarMainWindowPlay::PlayFromSelection() {
    // Stopped first, because SetTime starts a playing player again by itself, and Play is to do
    // that just once. Without a usable selection, playing starts where the line stands.
    Stop();
    FollowSelection();
    Play();
}

// --- What is shown ------------------------------------------------------------------------------

void VellomarMainWindowPlay::ShowLineOf(OpenScore& score) const {
    // The score needn't be the one that plays. Its line is then shown only if the user wants to
    // see it when stopped.
    const PlayPosition& place = score.GetCurrentPosition()->position;
    const BarPlace start{score.GetScoreDataCache()->GetOrder().GetStart().bar, 0};
    const BarPlace line{place.bar, static_cast<int16_t>(place.position)};
    const bool isPlayed = &score == score_ && IsPlaying();
    for (int i = 0; i < score.GetViewCount(); ++i) {
        auto& view = static_cast<ScoreView&>(*score.GetView(i));
        // A playedBar of 0 or less puts the line at the start of the performance order.
        if (isPlayed || window_.GetViewOptions().playbackLineWhenStopped)
            view.SetPlaybackPlace(place.playedBar > 0 ? line : start);
        else
            view.HidePlaybackLine();
    }
}

void VellomarMainWindowPlay::SetPosition(const PlayPosition& place, int64_t time) {
    *score_->GetCurrentPosition() = {place, time};
    // This order matters: ShowLine puts the line into all views, and ShowLineOf may hide it again
    // when nothing plays. The other way round it would stay visible.
    ShowLine(true);
    ShowLineOf(*score_);
    for (TransportHostCallback* const listener : listeners_)
        listener->PlayPositionChanged();
}

void VellomarMainWindowPlay::ShowLine(bool follows) {
    const PlayPosition& place = score_->GetCurrentPosition()->position;
    const BarPlace line{place.bar, static_cast<int16_t>(place.position)};
    for (int i = 0; i < score_->GetViewCount(); ++i) {
        auto& view = static_cast<ScoreView&>(*score_->GetView(i));
        view.SetPlaybackPlace(line);
        // While the user holds the paper with the mouse, the line still moves, but the view
        // doesn't pull away from under the hand.
        const bool isDragged =
            view.GetMouseEditor().GetState() == ScoreViewMouseEditor::PressedPaper;
        if (&view == view_ && follows && !isDragged && preferences_.followScore)
            view.ApplyFocusPolicy(
                std::make_unique<PlaybackFollowFocusPolicy>(GetPlaceToShow(line)));
    }
}

// Players read on: the page may turn for what comes some beats later.
BarPlace VellomarMainWindowPlay::GetPlaceToShow(const BarPlace& line) const {
    constexpr int beat = 256;
    const int beats = preferences_.beatsLookAhead;
    if (beats <= 0 || player_.GetState() != PlayerState::Playing) return line;
    // Two beats ahead means 512 units along the performance, so the place can be in a later bar,
    // or in an earlier one at a repeat.
    const PlayPosition ahead =
        player_.GetPositionAfter(score_->GetCurrentPosition()->position, beats * beat);
    const int last = score_->GetMusic().GetBarLength(ahead.bar) - 1;
    // In a bar of length 1024 the position stays within 0 to 1023. The max keeps the upper bound
    // from being -1 in a bar without length, which clamp doesn't allow.
    return {ahead.bar, static_cast<int16_t>(std::clamp(ahead.position, 0, std::max(last, 0)))};
}

void VellomarMainWindowPlay::BeginFollowing() {
    view_->SetMode(ScoreView::FollowingPlayback);
    // Kept before the zoom for playback is applied, since EndFollowing and ViewPartChanged go back
    // to it.
    zoomBefore_ = view_->GetViewTransform().zoom;
    followedPart_ = view_->GetPart();
    if (!preferences_.followScore || !preferences_.ownZoom) return;
    const ZoomSetting zoom{static_cast<ZoomSetting::Mode>(preferences_.zoomType),
                           preferences_.zoomFactor, preferences_.zoomFactor};
    view_->ApplyFocusPolicy(std::make_unique<ZoomFocusPolicy>(zoom));
}

// Every part has a zoom of its own, which the view has kept and found again.
void VellomarMainWindowPlay::ViewPartChanged(const ScoreView& view) {
    if (&view != view_ || view.GetMode() != ScoreView::FollowingPlayback) return;
    if (!preferences_.followScore || !preferences_.ownZoom) return;
    // followedPart_ still names the part that was left. Its own zoom is written back, so that the
    // zoom for playback isn't kept for it; BeginFollowing then remembers the zoom of the new part.
    score_->GetScore().GetScoreOptions().SetSavedZoom(followedPart_, zoomBefore_.mode,
                                                      zoomBefore_.requested);
    BeginFollowing();
}

void VellomarMainWindowPlay::EndFollowing() {
    if (!view_ || view_->GetMode() != ScoreView::FollowingPlayback) return;
    view_->SetMode(ScoreView::Normal);
    if (preferences_.followScore && preferences_.ownZoom) {
        // What the user zoomed to during playback is stored for the next time. It must be read
        // before the old zoom is applied, as this is a reference into the view.
        const ZoomSetting& zoom = view_->GetViewTransform().zoom;
        preferences_.zoomType = zoom.mode;
        preferences_.zoomFactor = zoom.requested;
        view_->ApplyFocusPolicy(std::make_unique<ZoomFocusPolicy>(zoomBefore_));
    }
    // Comes after the zoom is restored, so that the view follows the line at that zoom. ShowLineOf
    // then hides the line if it isn't wanted when stopped.
    ShowLine(true);
    ShowLineOf(*score_);
}

void VellomarMainWindowPlay::GoBackToLine() {
    if (!score_) return;
    PlaybackPlace& place = *score_->GetCurrentPosition();
    // OnPlayTime moves the time on without the position, so the two can differ. Here the position
    // counts.
    place.time = score_->GetScoreDataCache()->TimeOfPosition(place.position);
    for (TransportHostCallback* const listener : listeners_)
        listener->PlayPositionChanged();
}

void VellomarMainWindowPlay::OnPlayPosition(const PlayPosition& place, bool isLate) {
    if (!score_) return;
    *score_->GetCurrentPosition() = {place, score_->GetScoreDataCache()->TimeOfPosition(place)};
    // A late place is still stored, so that the state is right, but the views aren't redrawn for
    // it.
    if (!isLate) ShowLine(true);
}

void VellomarMainWindowPlay::OnPlayTime(int64_t time) {
    // Only the time changes here; the position waits for OnPlayPosition. A report that arrives
    // when nothing plays must not move a line that has been placed since.
    if (score_ && IsPlaying()) score_->GetCurrentPosition()->time = time;
}
