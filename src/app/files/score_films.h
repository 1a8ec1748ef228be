#pragma once

#include "app/files/file_chooser.h"
#include "gui/video/video_clip.h"

#include <map>
#include <memory>

class OpenScore;
class VellomarMainWindow;

// The films of the open scores. A score only knows the name of its film.
class ScoreFilms {
public:
    explicit ScoreFilms(VellomarMainWindow& window);

    VideoClip* Find(const OpenScore& score) const; // null: it has none that can be shown
    void ScoreOpened(OpenScore& score, bool mayAsk); // asks for a film that has moved
    void ScoreClosed(const OpenScore& score);
    void AddOrRemove(OpenScore& score); // as the user wants it

private:
    void FindMovedFilm(OpenScore& score, const DiskFile& film);
    void Choose(OpenScore& score);
    void Remove(OpenScore& score);
    bool Attach(OpenScore& score, const DiskFile& film);

    VellomarMainWindow& window_;
    FileChooser chooser_;
    bool asksBeforeRemoving_ = true; // until the program ends
    std::map<const OpenScore*, std::unique_ptr<VideoClip>> clips_;
};
