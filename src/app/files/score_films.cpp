/*
 * Keeps one opened clip for each open score whose film can be shown, while the score's playback
 * data hold the file of that film. Opening a score, choosing a film and accepting a moved one all
 * end in Attach, which replaces the clip, stores the file and tells the observers. Attach leaves
 * the modified flag to its callers, so that reopening the stored film doesn't count as a change.
 * Clips are keyed by the score's address, so ScoreClosed has to run before a score goes away, or a
 * later score at that address could find the old clip.
 */
#include "app/files/score_films.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score.h"
#include "gui/application/gui_application.h"
#include "gui/cursor.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "texts/application.h"
#include "texts/commands.h"
#include "texts/video.h"

#include <utility>

namespace {

constexpr const WChar* kFilmTypes[] = {u"mp4",  u"m4v", u"mov", u"mkv",
                                       u"webm", u"avi", u"ogv", u"mpg"};

FileDialogTypeList GetFileTypes() {
    FileDialogType films;
    films.name = ResId(Texts::Films).GetString();
    for (const WChar* const type : kFilmTypes)
        films.extensions.Append(type);
    FileDialogType all;
    all.name = ResId(Texts::AllFiles).GetString();
    all.extensions.Append(u"*");
    all.showsExtensions = false;
    return {films, all};
}

VideoSettings& GetVideo(const OpenScore& score) {
    return score.GetMusic().GetPlaybackData().video;
}

} // namespace

ScoreFilms::ScoreFilms(VellomarMainWindow& window) : window_(window), chooser_(window) {}

VideoClip* ScoreFilms::Find(const OpenScore& score) const {
    const auto found = clips_.find(&score);
    return found == clips_.end() ? nullptr : found->second.get();
}

// The score keeps the name of a film that is not there, or cannot be shown here.
void ScoreFilms::ScoreOpened(OpenScore& score, bool mayAsk) {
    const DiskFile film = GetVideo(score).GetFile();
    if (film.GetPathString().IsEmpty()) return;
    if (film.Exists())
        Attach(score, film);
    else if (mayAsk)
        FindMovedFilm(score, film);
}

void ScoreFilms::FindMovedFilm(OpenScore& score, const DiskFile& film) {
    const DiskFile* const file = score.GetSavedFile();
    // A film stored as /old/a.mp4 is looked for as a.mp4 in the folder of the saved score. If it
    // isn't there, or the user declines it, the search by hand is offered instead.
    const DiskFile beside = file ? DiskFile(file->GetParent(), film.GetName()) : DiskFile();
    NotAgainMessages& questions = window_.GetNotAgainMessages();
    if (file && beside.Exists() &&
        questions.AskYesNoNotAgain(String(ResId(Texts::UseFilmBesideScore), film.GetName()),
                                   ResId(Texts::UseFilmBesideScore).GetString())) {
        if (Attach(score, beside)) score.GetScore().SetModified(true);
    } else if (window_.AskYesNo(String(ResId(Texts::LookForMissingFilm), film.GetName()))) {
        Choose(score);
    }
}

void ScoreFilms::ScoreClosed(const OpenScore& score) {
    clips_.erase(&score);
}

void ScoreFilms::AddOrRemove(OpenScore& score) {
    if (Find(score))
        Remove(score);
    else
        Choose(score);
}

void ScoreFilms::Choose(OpenScore& score) {
    const std::vector<DiskFile> chosen =
        chooser_.AskForFiles(ResId(Texts::AddVideo).GetString(), GetFileTypes());
    if (!chosen.empty() && Attach(score, chosen.front())) score.GetScore().SetModified(true);
}

void ScoreFilms::Remove(OpenScore& score) {
    const String question = String(ResId(Texts::RemoveFilm), GetVideo(score).GetFile().GetName()) +
                            u' ' + ResId(Texts::FilmStaysOnDisk).GetString();
    bool isSure = true;
    if (!AskOrRemember(&window_, GuiApplication::GetMessageCaption(), question, asksBeforeRemoving_,
                       isSure)) {
        asksBeforeRemoving_ = true; // else none could be removed any more
        return;
    }
    // Find already answers null while the observers are told, yet the clip lives until this method
    // returns, so nobody is left with a dangling pointer during the call.
    const auto removed = clips_.extract(&score); // until everybody knows
    GetVideo(score).SetFile(DiskFile());
    score.GetScore().SetModified(true);
    window_.GetObservers().FilmChanged();
}

bool ScoreFilms::Attach(OpenScore& score, const DiskFile& film) {
    auto clip = std::make_unique<VideoClip>(film);
    // The busy cursor ends with this block, before the message below can come up.
    const bool isOpen = [&] {
        const BusyCursor busy;
        return clip->Open();
    }();
    // On failure the former clip and the stored file stay as they were.
    if (!isOpen) {
        window_.ShowMessage(String(ResId(Texts::CannotShowFilm), film.GetName()));
        return false;
    }
    // From here on clip holds the former film, or null for a first one, and destroys it on return,
    // after the observers were told.
    std::swap(clips_[&score], clip);
    GetVideo(score).SetFile(film);
    window_.GetObservers().FilmChanged();
    window_.ShowVideoWindow();
    return true;
}
