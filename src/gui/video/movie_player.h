#pragma once

#include "platform/types.h"

#include <memory>

class DiskFile;
class GraphicSurface;

namespace platform {
class Film;
class FilmPicture;
} // namespace platform

// Plays a film in step with a clock of its owner's, who tells it the time again and again. Times
// are in milliseconds from the start of the film.
class MoviePlayer {
public:
    MoviePlayer();
    ~MoviePlayer();

    bool Open(const DiskFile& file); // false: there is nothing that can be shown
    SIZE GetNaturalSize() const;

    void Cue(double time, double rate); // it stands there, ready to go on at that speed
    void Play();                        // from the next Sync on
    void Stop();
    void SetRate(double rate); // 1: the usual speed
    void Sync(double time);
    bool IsStopped() const { return !isStarted_; }
    double GetPosition() const;
    void SetVolume(double level); // 0 to 1

    void SetPictureSize(SIZE size); // as it is drawn
    bool IsMoving() const;          // there are pictures to come
    bool TakePicture();             // true: there is a new one to be drawn
    void Draw(const GraphicSurface& surface, const RECT& place) const;

private:
    void Follow(double seconds);
    void Show(double seconds);

    std::unique_ptr<platform::Film> film_;
    std::unique_ptr<platform::FilmPicture> picture_;
    SIZE pictureSize_{};
    double rate_ = 1;
    double shown_ = 0; // where it was told to stand, in seconds
    double shownRate_ = 1;
    bool isPlaying_ = false;
    bool isStarted_ = false; // by Sync
};
