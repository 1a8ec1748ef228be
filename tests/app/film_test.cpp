// Films of scores, in the running editor.
#include "support/driven_program.h"
#include "support/film_file.h"
#include "support/program_folder.h"
#include "support/tool_window.h"

#include <gtest/gtest.h>

#include <fstream>
#include <unistd.h>

namespace {

// The break at the front ends the line with the path that the tests put before it.
constexpr const char* kAddFilm = "\nchoose 4366\nidle 500\n";
constexpr const char* kSaveAs = "\nchoose 1113\nidle 500\n";

class ScoreFilm : public testing::Test {
protected:
    // Each process has its own: several run at a time.
    ScoreFilm()
        : folder(std::filesystem::path(testing::TempDir()) /
                 ("score_film_test." + std::to_string(getpid()))) {
        std::filesystem::create_directories(folder / "films");
    }
    // The editors are local to the tests, so they are gone before the folder is removed.
    ~ScoreFilm() override { std::filesystem::remove_all(folder); }

    // A busy machine takes its time to open a film.
    static constexpr int kPatience = 40;
    // Asks again until the text appears, and gives up after the last attempt. With 40 attempts of
    // 500 each, it idles for 20000 at most, but a quick machine goes on at once.
    static bool Lists(DrivenProgram& editor, const std::string& list, const std::string& text,
                      int attempts = kPatience) {
        for (int i = 0; i < attempts; ++i)
            if (editor.Send("idle 500\n" + list + "\n").find(text) != std::string::npos)
                return true;
        return false;
    }
    static bool HasWindow(DrivenProgram& editor, const std::string& text) {
        return Lists(editor, "windows", text);
    }
    // The menu offers to remove a film only when the score has one. A test that expects none
    // should pass a small number, or it waits through all the attempts.
    static bool HasFilm(DrivenProgram& editor, int attempts = kPatience) {
        return Lists(editor, "menu", "Remove Video", attempts);
    }

    std::filesystem::path folder;
    const std::vector<std::string> song{"data/Example Scores/Song.vlm"};
};

// Three sessions with one score: the film is added, then missing, then back in its place. The
// middle one saves nothing into the film's folder, so only the name in the score can lead the last
// one to it.
TEST_F(ScoreFilm, IsFoundAgainAndItsNameIsKeptWhileItIsAway) {
    const std::filesystem::path film = folder / "films/film.mp4", score = folder / "Song.vlm";
    MakeFilm(film);
    {
        DrivenProgram editor(ProgramFile("vellomar"), song);
        editor.Send("idle 3300\nfile " + film.string() + kAddFilm);
        EXPECT_TRUE(HasFilm(editor) && IsShown(editor, "Video"));
        editor.Send("file " + score.string() + kSaveAs + "quit\n");
        EXPECT_EQ(editor.WaitForEnd(), 0);
    }
    // The first editor has ended, so it no longer holds the film when the name changes.
    std::filesystem::rename(film, folder / "films/away.mp4");
    {
        DrivenProgram editor(ProgramFile("vellomar"), std::vector{score.string()});
        editor.Send("idle 3300\n");
        EXPECT_TRUE(HasWindow(editor, "film.mp4")); // the question where it is
        // The question is answered with no, and the editor must still end normally.
        editor.Send("key alt+n\nidle\nchoose 1212\nchoose 1109\nidle 500\nquit\n");
        EXPECT_EQ(editor.WaitForEnd(), 0);
    }
    std::filesystem::rename(folder / "films/away.mp4", film);
    DrivenProgram editor(ProgramFile("vellomar"), std::vector{score.string()});
    editor.Send("idle 3300\n");
    // The film shows without being added again, so its name outlived the session in which it was
    // away.
    EXPECT_TRUE(HasFilm(editor) && IsShown(editor, "Video"));
}

TEST_F(ScoreFilm, WhatIsNoFilmIsToldAndLeftOut) {
    // The name ends like that of a film, so only the contents can give it away.
    std::ofstream(folder / "text.mp4") << "This is a text.";
    DrivenProgram editor(ProgramFile("vellomar"), song);
    editor.Send("idle 3300\nfile " + (folder / "text.mp4").string() + kAddFilm);
    EXPECT_TRUE(HasWindow(editor, "text.mp4 cannot be shown"));
    editor.Send("key return\nidle\n");
    // One attempt is enough: the message has been answered, and nothing is still to be loaded.
    EXPECT_FALSE(HasFilm(editor, 1));
}

} // namespace
