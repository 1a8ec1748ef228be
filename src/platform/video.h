#pragma once

// Films. The system's media library decodes them: the pictures are drawn by whoever shows them, the
// sound plays by itself, on the sound card that there is.

#include "platform/types.h"

#include <cstdint>
#include <memory>

namespace platform {

// One picture of a film, for as long as the object lives.
class FilmPicture {
public:
    virtual ~FilmPicture() = default;
    virtual void Draw(HDC dc, const RECT& place) const = 0;
};

// A film that is open. It follows a clock of its own that is set with Run: pictures that come too
// late for it are left out. Times are in seconds from the start of the film.
class Film {
public:
    // Null: there is no film in this file, or nothing here decodes it.
    static std::unique_ptr<Film> Open(const WCHAR* path);
    virtual ~Film() = default;

    virtual SIZE GetSize() const = 0;
    virtual double GetLength() const = 0;
    // The pictures to come are that large.
    virtual void SetPictureSize(SIZE size) = 0;

    // Goes there, at another speed from then on: 1 is the usual one. It takes a while, and what is
    // asked for meanwhile comes after it.
    virtual void Seek(double time, double speed) = 0;
    virtual void Run(double now) = 0; // the film is to stand there at this moment, and goes on
    virtual void Pause() = 0;
    virtual double GetPosition() const = 0;
    virtual void SetVolume(double volume) = 0; // 0 to 1

    // To be called often: carries out what is still to come.
    virtual bool IsBusy() = 0;
    // The newest picture, when there is one since the last call.
    virtual std::unique_ptr<FilmPicture> TakePicture() = 0;
};

} // namespace platform
