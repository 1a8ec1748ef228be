// What happens to the files of users, in the real program.
#include "exchange/midi_file_bytes.h"
#include "support/driven_program.h"
#include "support/program_folder.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;

const std::string kEditor = ProgramFile("vellomar");

void Write(const fs::path& path, const std::string& bytes) {
    std::ofstream(path, std::ios::binary) << bytes;
}

// The folder must exist, or the iterator throws. A comparison adds 1 for each score and 0 for
// other files.
int CountScores(const fs::path& folder) {
    int count = 0;
    for (const auto& entry : fs::directory_iterator(folder))
        count += entry.path().extension() == ".vlm";
    return count;
}

// A home without settings and scores, for the programs that a test starts.
class FilesOfUsers : public testing::Test {
protected:
    // Programs inherit the environment, so each one that a test starts finds its settings and
    // scores in the new folder. Leftovers of an earlier test are deleted first, and the old value
    // is kept for the destructor.
    FilesOfUsers() {
        const char* const home = std::getenv("VELLOMAR_HOME");
        before_ = home ? home : "/tmp/vellomar-test-home";
        folder = fs::path(before_) / "files";
        fs::remove_all(folder);
        fs::create_directories(folder / "pat");
        setenv("VELLOMAR_HOME", folder.c_str(), 1);
    }
    ~FilesOfUsers() override { setenv("VELLOMAR_HOME", before_.c_str(), 1); }

    fs::path Scores() const { return folder / "documents" / "Scores"; }
    fs::path AutoSaves() const { return Scores() / "Backups" / "AutoSave"; }

    fs::path folder;

private:
    std::string before_;
};

// When a check fails, the answer is evaluated once more to be printed.
#define EXPECT_SHOWS(answer, text) EXPECT_NE((answer).find(text), std::string::npos) << (answer)
#define EXPECT_HIDES(answer, text) EXPECT_EQ((answer).find(text), std::string::npos) << (answer)

const std::string kStarted = "idle 3300\n";
// These strings are joined into one script, so each must end with a line break. The idle behind a
// key lets the editor deal with it before the next one comes.
const std::string kNewScore = "key ctrl+n\nidle\nkey alt+f\nidle\n";
const std::string kChange = "key ctrl+b\nidle\n"; // one more bar
const std::string kSave = "key ctrl+s\nidle\n";
const std::string kQuit = "quit\nidle\n";
const std::string kLook = "windows\n";

// One long session, as later steps need the files and windows of earlier ones: saving, a failed
// save, quitting with changes, damaged files, and files handed over by other copies. The first
// editor is never told to quit successfully, so the second one finds an unfinished session.
TEST_F(FilesOfUsers, AreNeverLost) {
    const fs::path song = folder / "Song.vlm";
    {
        DrivenProgram editor(kEditor, std::vector<std::string>());
        editor.Send(kStarted + kNewScore + kChange + "file " + song.string() + "\n" + kSave);
        const std::string saved = ReadFile(song);
        // A real score is larger than this; the later checks would mean little with an empty file.
        ASSERT_GT(saved.size(), 1000u);
        // The first save already leaves a backup and an automatic copy, both the same as the file.
        EXPECT_EQ(ReadFile(Scores() / "Backups" / "Song_1.vlm"), saved);
        EXPECT_EQ(ReadFile(AutoSaves() / "Song.vlm"), saved);

        // A full disk: the file stays as it was, and the score is still to be saved.
        editor.LimitFileSize(100);
        // The limit of 100 bytes is far below the 1000 that the score exceeds, so the write must
        // fail.
        std::string shown = editor.Send(kChange + kSave + kLook);
        EXPECT_SHOWS(shown, "could not be written");
        EXPECT_EQ(ReadFile(song), saved);
        // Enter closes the message. That quitting still asks shows that the failed save did not
        // count as one.
        shown = editor.Send("key enter\nidle\n" + kQuit + kLook);
        EXPECT_SHOWS(shown, "Save the changes to Song?");
        // The largest unsigned value lifts the limit, so that the next save can succeed.
        editor.LimitFileSize(-1ul);

        // Three changed scores: the first is saved, the second keeps the editor open.
        editor.Send("key escape\nidle\n" + kNewScore + kChange + kNewScore + kChange);
        // The y answers only the first question. The song on the disk changes, and the question
        // for the next score is left open.
        shown = editor.Send(kQuit + "key y\nidle\n" + kLook);
        EXPECT_NE(ReadFile(song), saved);
        EXPECT_SHOWS(shown, "Save the changes to Untitled 2?");
        // Escape ends the quitting as a whole: there is no question for the third score either.
        shown = editor.Send("key escape\nidle\n" + kLook);
        EXPECT_HIDES(shown, "Save the changes");

        // Damaged files: a message each, and what is open stays as it is.
        Write(folder / "Cut.vlm", saved.substr(0, saved.size() / 2));
        Write(folder / "Noise.vlm", std::string(5000, '\x5A'));
        Write(folder / "Empty.vlm", "");
        Write(folder / "Letter.mid", "Dear diary");
        // Half a score, one byte repeated, nothing at all, and a plain text with a MIDI name: the
        // message must name the file, and Enter must leave no trace of it.
        for (const char* name : {"Cut.vlm", "Noise.vlm", "Empty.vlm", "Letter.mid"}) {
            shown =
                editor.Send("file " + (folder / name).string() + "\nkey ctrl+o\nidle\n" + kLook);
            EXPECT_SHOWS(shown, name);
            shown = editor.Send("key enter\nidle\n" + kLook);
            EXPECT_HIDES(shown, "Could not open");
            EXPECT_HIDES(shown, name);
        }

        // Another copy of the program hands over its files, from whatever folder it was started in.
        fs::copy(song, folder / "pat" / "My Song.vlm");
        const fs::path print = folder / "My Song.pdf";
        // The path is relative to the test's own folder, so it has to be resolved by the copy that
        // gets it.
        const std::string other = fs::relative(folder / "pat" / "My Song.vlm");
        // The first editor does the printing, so it is the one that is told where to.
        editor.Send("file " + print.string() + "\n");
        DrivenProgram printing(kEditor, std::vector<std::string>{"/p", other});
        EXPECT_EQ(printing.WaitForEnd(), 0);
        shown = editor.Send("idle\n" + kLook);
        EXPECT_HIDES(shown, "My Song");
        EXPECT_EQ(ReadFile(print).substr(0, 5), "%PDF-");
        const std::string damaged = (folder / "Cut.vlm").string();
        DrivenProgram failing(kEditor, std::vector<std::string>{"/p", damaged});
        // The second copy has done its part by handing the file over, so it ends with 0; the
        // message appears in the first editor.
        EXPECT_EQ(failing.WaitForEnd(), 0);
        EXPECT_SHOWS(editor.Send("idle\n" + kLook), "Cut.vlm");
        editor.Send("key enter\nidle\n");
        editor.Send("key ctrl+n\nidle\n"); // a dialog: they wait for its end
        DrivenProgram opening(kEditor, std::vector<std::string>{other});
        EXPECT_EQ(opening.WaitForEnd(), 0);
        // The tab binds the search to the beginning of a column in the list. While the dialog is
        // open the score must not appear; Escape lets it in.
        EXPECT_HIDES(editor.Send("idle\n" + kLook), "\tMy Song");
        EXPECT_SHOWS(editor.Send("key escape\nidle\n" + kLook), "\tMy Song");

        editor.Suspend(true); // it does not answer
        // The second copy first waits, then says that there is no answer. Refused with n, it ends
        // with 1, unlike the copies that could hand over their files.
        DrivenProgram second(kEditor, std::vector<std::string>{other});
        EXPECT_SHOWS(second.Send("idle 5500\n" + kLook), "Waiting for it");
        EXPECT_SHOWS(second.Send("key escape\nidle 1500\n" + kLook), "does not answer");
        second.Send("key n\n");
        EXPECT_EQ(second.WaitForEnd(), 1);
        editor.Suspend(false);
    } // and it is gone, without a word

    DrivenProgram editor(kEditor, std::vector<std::string>());
    std::string shown = editor.Send(kStarted + kLook);
    EXPECT_SHOWS(shown, "unfinished session");
    shown = editor.Send("key y\nidle\n" + kQuit + kLook);
    // The restored score counts as changed, although it was never touched in this session.
    EXPECT_SHOWS(shown, "Save the changes to Song?");
    editor.Send("key n\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    // A clean end takes the copies away, and nothing else.
    EXPECT_EQ(CountScores(AutoSaves()), 0);
    // The backups in the folder above must outlast the automatic copies.
    EXPECT_GT(CountScores(Scores() / "Backups"), 1);
}

// The items of the documents are the frame's: no plug-in is asked for them.
TEST_F(FilesOfUsers, ComeToTheFrontFromTheWindowMenu) {
    DrivenProgram editor(kEditor, {ProgramFile("Example Scores/Chorale.vlm"),
                                   ProgramFile("Example Scores/Song.vlm")});
    editor.Send(kStarted);
    const std::pair<std::string, std::string> items[] = {{"10000", "[Chorale]"},
                                                         {"10001", "[Song]"}};
    // The items follow the order in which the files were given: 10000 is the first, 10001 the
    // second.
    for (const auto& [item, title] : items) {
        const std::string shown = editor.Send("choose " + item + "\nidle\n" + kLook);
        EXPECT_SHOWS(shown, title);
        EXPECT_HIDES(shown, "plug-in");
    }
}

TEST_F(FilesOfUsers, ExamplesStayAsTheyAre) {
    const fs::path example = ProgramFile("Example Scores/Chorale.vlm");
    const std::string before = ReadFile(example);
    const fs::path own = folder / "Own.vlm";
    DrivenProgram editor(kEditor, std::vector<std::string>{example.string()});
    // An example has a file already, yet saving takes the new path, and the change goes there.
    editor.Send(kStarted + kChange + "file " + own.string() + "\n" + kSave);
    EXPECT_GT(ReadFile(own).size(), 1000U);
    EXPECT_EQ(ReadFile(example), before);
}

} // namespace

TEST_F(FilesOfUsers, OfOtherProgramsBecomeScoresWithoutAFile) {
    MIDIFileBytes(0).Track().Note(0, 480, 60).Save(folder / "Tune.mid");
    const std::string tune = ReadFile(folder / "Tune.mid");
    DrivenProgram editor(kEditor, std::vector<std::string>());
    const std::string shown =
        editor.Send(kStarted + "key escape\nidle\nfile " + (folder / "Tune.mid").string() +
                    "\nkey ctrl+o\nidle\nkey enter\nidle\n" + kLook);
    // The star marks a score that is still to be saved, under the name of the MIDI file but
    // without its ending.
    EXPECT_SHOWS(shown, "[Tune*]");
    // Saving asks for a path of its own, so the MIDI file keeps its bytes.
    editor.Send("file " + (folder / "Mine.vlm").string() + "\n" + kSave);
    EXPECT_TRUE(fs::exists(folder / "Mine.vlm"));
    EXPECT_EQ(ReadFile(folder / "Tune.mid"), tune);
}
