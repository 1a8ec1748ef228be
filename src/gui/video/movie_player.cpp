/*
 * Keeps a film in step with a time that the owner passes to Sync. While the player is set to play
 * and the time lies inside the film, Sync goes to Follow, which lets the film run and corrects it
 * only when it drifts; otherwise it pauses the film and shows a still. Play merely sets a flag, so
 * nothing moves before the next Sync. Pictures take a separate path: TakePicture keeps a new one
 * when there is one, and Draw paints the one kept.
 */
#include "gui/video/movie_player.h"

#include "core/files/disk_file.h"
#include "graphics/graphic_surface.h"
#include "platform/video.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMsPerSecond = 1000;

// In seconds. A film that is further from the clock than the first is set right; beyond the second
// it has to go elsewhere, and a little further, since that takes a while.
constexpr double kSlip = 0.1;
constexpr double kJump = 0.5;
constexpr double kLead = 0.1;

} // namespace

MoviePlayer::MoviePlayer() = default;

MoviePlayer::~MoviePlayer() = default;

bool MoviePlayer::Open(const DiskFile& file) {
    film_ = platform::Film::Open(file.GetPathString().Chars());
    return film_ != nullptr;
}

SIZE MoviePlayer::GetNaturalSize() const {
    return film_ ? film_->GetSize() : SIZE{};
}

double MoviePlayer::GetPosition() const {
    return film_ ? film_->GetPosition() * kMsPerSecond : 0;
}

void MoviePlayer::SetVolume(double level) {
    if (film_) film_->SetVolume(level);
}

// --- In step with the clock ---------------------------------------------------------------------

void MoviePlayer::Cue(double time, double rate) {
    // Stopping first sends Sync to the still picture instead of Follow. The rate is set before
    // Sync because Show seeks with it.
    Stop();
    rate_ = rate;
    Sync(time);
}

void MoviePlayer::Play() {
    isPlaying_ = true;
}

void MoviePlayer::Stop() {
    isPlaying_ = false;
    // Only Follow sets isStarted_, and Sync gets there only with a film.
    if (isStarted_) film_->Pause();
    isStarted_ = false;
}

void MoviePlayer::SetRate(double rate) {
    if (rate == rate_) return;
    rate_ = rate;
    // Aims ahead of the present position because the film plays on during the seek: at rate 2 the
    // lead is 0.2 s. A standing film gets the new rate from the next Show or Follow.
    if (isStarted_) film_->Seek(film_->GetPosition() + kLead * rate_, rate_);
}

void MoviePlayer::Sync(double time) {
    if (!film_) return;
    const double seconds = time / kMsPerSecond;
    const bool isInside = seconds >= 0 && seconds < film_->GetLength();
    if (isPlaying_ && isInside) return Follow(seconds);
    if (isStarted_) film_->Pause();
    isStarted_ = false;
    // For a film of 10 s, -500 ms shows second 0 and 12000 ms shows second 10.
    Show(std::clamp(seconds, 0.0, film_->GetLength()));
}

void MoviePlayer::Follow(double seconds) {
    // A film that stands is judged by where it was left. With the clock at 10 s and rate 1, a
    // running film at 10.05 is left alone, one at 10.3 only gets Run(10), and one at 10.8 first
    // seeks to 10.1.
    const double distance = std::abs((isStarted_ ? film_->GetPosition() : shown_) - seconds);
    if (distance > kJump || (!isStarted_ && shownRate_ != rate_)) {
        film_->Seek(seconds + kLead * rate_, rate_);
        shownRate_ = rate_;
    }
    if (distance > kSlip || !isStarted_) film_->Run(seconds);
    isStarted_ = true;
    shown_ = seconds;
}

void MoviePlayer::Show(double seconds) {
    // Repeated Syncs with an unchanged time cost no seek. A rate changed meanwhile shows in
    // shownRate_, which makes Follow seek before it starts.
    if (seconds == shown_) return;
    film_->Seek(seconds, rate_);
    shown_ = seconds;
    shownRate_ = rate_;
}

// --- Pictures -----------------------------------------------------------------------------------

// While the film stands, its picture has to be fetched again to become sharp.
void MoviePlayer::SetPictureSize(SIZE size) {
    if (!film_ || (size.cx == pictureSize_.cx && size.cy == pictureSize_.cy)) return;
    pictureSize_ = size;
    film_->SetPictureSize(size);
    if (!isStarted_) film_->Seek(shown_, rate_);
}

bool MoviePlayer::IsMoving() const {
    return film_ && (isStarted_ || film_->IsBusy());
}

bool MoviePlayer::TakePicture() {
    if (!film_) return false;
    auto picture = film_->TakePicture();
    // The old picture stays, so Draw still has something to paint.
    if (!picture) return false;
    picture_ = std::move(picture);
    return true;
}

void MoviePlayer::Draw(const GraphicSurface& surface, const RECT& place) const {
    if (picture_) picture_->Draw(surface.GetDC(), place);
}
