/*
 * Runs the editor's main window inside the test process and checks what lies on disk or in the
 * settings after scores are backed up, rescued, saved or closed, and how messages, preferences and
 * shortcuts are kept. A test queues its answers first and then makes a call that may open dialogs;
 * a timer takes the front answer for the dialog it finds and presses the button. Some tests point
 * a folder object at a temporary directory, others use the user's own folders. Those that leave
 * files there delete them at their end, because other tests count what they find in the same
 * place.
 */
#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "app/files/auto_saver.h"
#include "app/files/missing_letters.h"
#include "app/files/score_backups.h"
#include "app/files/score_folders.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/preferences.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/plugins/plugin_host.h"
#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "components/shortcut_sets.h"
#include "core/settings/settings.h"
#include "core/text/string_list.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "graphics/gui_font.h"
#include "gui/application/gui_framework.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/menus.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "plugins/plugin.h"
#include "plugins/plugin_list.h"
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "view/tools/create_bars_tool.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <utility>

namespace {

namespace fs = std::filesystem;

// Removing the folder first drops what an earlier run left, so the lists compared later hold this
// run's files alone. Tests that used the same name would share one folder, so each takes its own.
DiskFolder MakeFolder(const char* name) {
    const fs::path path = fs::path(testing::TempDir()) / name;
    fs::remove_all(path);
    fs::create_directories(path);
    return DiskFolder(String(path.c_str()));
}

// The tests compare whole vectors, so the order that ListFiles gives matters. "Song 2" is expected
// before "Song", which is how they sort with their extension: a space comes before a dot.
std::vector<String> NamesIn(const DiskFolder& folder) {
    std::vector<String> names;
    for (const DiskFile& file : folder.ListFiles({u"vlm"}))
        names.push_back(file.GetNameWithoutExtension());
    return names;
}

// The editor without its message loop. Questions get the given answers, in their order.
class Editor : private TimerCallback {
public:
    struct Answer {
        int button;
        bool isLast = false; // ticks the box
        // An index as CB_SETCURSEL counts, from 0. As 0 leaves the list alone here, 1 is the
        // smallest choice that can be made: the second entry.
        int fileType = 0;    // chosen in a file dialog
    };

    Editor() {
        StartGuiFramework();
        application_.SetProgramFolder(DiskFolder::GetProgramFolder());
        // An ASSERT macro returns from its function and cannot be used in a constructor, so a
        // failed load is reported and the start goes on.
        EXPECT_TRUE(Installation::LoadResourceLibrary());
        window_ = std::make_unique<VellomarMainWindow>();
        window_->Start();
        // Comes last because OnTimer asks window_ for its handle.
        timer_ = GuiTimer::Start(10, *this);
    }
    // An answer left over means that fewer dialogs came than the test foresaw. Tests that queue a
    // spare one on purpose clear the list before they end.
    ~Editor() { EXPECT_TRUE(answers.empty()); }

    VellomarMainWindow& Window() { return *window_; }
    // The mark is set by hand, so the score counts as having work to lose although nothing was
    // edited in it.
    OpenScore& AddChangedScore(const WChar* name) {
        OpenScore& score = *window_->AddNewScore(nullptr, name);
        score.GetScore().SetModified(true);
        return score;
    }

    std::vector<Answer> answers;
    // Runs while the first dialog is still open and before its button is pressed, so it sees the
    // state in which the user would be asked.
    std::function<void()> whenAsked; // the first time

private:
    // The test itself is blocked in the call that opened the dialog, so these ticks have to come
    // through the dialog's message loop. A tick answers at most one dialog.
    void OnTimer(GuiTimer*) override {
        const HWND dialog = GetActiveWindow();
        // No active window, or the main window itself, means that no question is open. With the
        // queue empty nothing is pressed either: a dialog that the test did not foresee stays
        // where it is.
        if (answers.empty() || !dialog || dialog == window_->GetHandle()) return;
        // Emptied before the call, so it runs once however many dialogs follow.
        if (const auto look = std::exchange(whenAsked, nullptr)) look();
        const Answer answer = answers.front();
        // The entry has to go before the button is pressed. SendMessage returns only when the
        // dialog has dealt with the press, and a further dialog opened meanwhile must find its own
        // answer in front. For the same reason answer is a copy and no reference into the vector.
        answers.erase(answers.begin());
        if (answer.isLast) SendDlgItemMessage(dialog, 101, BM_SETCHECK, BST_CHECKED, 0);
        if (answer.fileType > 0) ChooseFileType(dialog, answer.fileType);
        SendMessage(dialog, WM_COMMAND, static_cast<WPARAM>(answer.button), 0);
    }

    static void ChooseFileType(HWND dialog, int type) {
        constexpr WPARAM list = 108;
        SendDlgItemMessage(dialog, list, CB_SETCURSEL, static_cast<WPARAM>(type), 0);
        // A combo box sends no CBN_SELCHANGE when CB_SETCURSEL changes it, so the dialog would not
        // hear of the new type. The message is made up here: the control's number in the low word,
        // the notification in the high one.
        SendMessage(dialog, WM_COMMAND, list | CBN_SELCHANGE << 16, 0);
    }

    // Members are destroyed from the last to the first: the timer stops before the window that its
    // callback reads, and the window goes before the application.
    VellomarApplication application_;
    std::unique_ptr<VellomarMainWindow> window_;
    OwnedTimer timer_;
};

TEST(ScoreBackups, CountOnAndDropTheOldest) {
    const Editor editor; // brings the texts
    ScoreFolders folders;
    folders.SetScoresFolder(MakeFolder("scores").GetPathString());
    const DiskFolder backups = folders.GetBackups();
    // An hour is added before each use, so Songbook_9 becomes 8 hours old and Song_x 4. The list
    // thus runs from the oldest to the youngest, and the backup made below is younger than all of
    // them.
    fs::file_time_type time = fs::file_time_type::clock::now() - std::chrono::hours(9);
    for (const WChar* name : {u"Songbook_9", u"Song_7", u"Song_1", u"Song_3", u"Song_x"}) {
        const DiskFile file(backups, name, u"vlm");
        ASSERT_TRUE(file.AppendText(u"old"));
        fs::last_write_time(fs::path(file.GetPathString().Chars()), time += std::chrono::hours(1));
    }
    const DiskFile song(folders.GetScores(), u"Song", u"vlm");
    ASSERT_TRUE(song.AppendText(u"new"));

    ScoreBackups keeper(folders);
    keeper.SetLimit(4);
    keeper.MakeBackup(song);
    // The highest number after "Song_" is 7, so the new backup is Song_8; the 9 belongs to
    // Songbook and the x is no number. That makes six files for a limit of 4, and the two oldest
    // go, Songbook_9 and Song_7. The limit therefore holds for the folder and not for each score.
    const std::vector<String> expected = {u"Song_1", u"Song_3", u"Song_8", u"Song_x"};
    EXPECT_EQ(NamesIn(backups), expected);
    EXPECT_TRUE(song.Exists());
}

TEST(Preferences, KeepTheirRanges) {
    const struct {
        const WChar* key;
        int stored;
        int kept;
    } cases[] = {
        {u"MaxUndoActions", 100, 22500}, {u"MaxUndoActions", 500000, 500000},
        {u"NoteColoring", -2, 1},        {u"NoteColoring", 3, 3},
        {u"AutoSaveInterval", 0, 1},     {u"SnapValue", 0, 256},
        {u"BackupNum", -1, 0},           {u"DefaultZoomType", 99, 5},
        {u"PasteAsGraphicDPI", 0, 72},
    };
    // Each case has its own Preferences, so nothing is carried over from the one before. Load
    // reads a tree with a single key and Store fills a second tree, so the number compared has
    // gone through the object: 100 undo actions come back as 22500, while 500000 stay as they are.
    for (const auto& each : cases) {
        TreeNode stored(u"Preferences");
        stored.AddChild(each.key, each.stored);
        Preferences preferences;
        preferences.Load(stored);
        TreeNode section(u"Preferences");
        preferences.Store(section);
        EXPECT_EQ(section.GetInt(each.key), each.kept) << testing::PrintToString(String(each.key));
    }
}

TEST(AutoSaver, KeepsOneCopyOfEachScoreUntilTheSessionEnds) {
    Editor editor;
    ScoreFolders folders;
    folders.SetScoresFolder(MakeFolder("auto-saved").GetPathString());
    const DiskFolder copies = folders.GetAutoSaves();
    const ScoreBackups backups(folders);
    AutoSaver saver(editor.Window(), folders, backups);
    // Two scores of one name must not write over each other's copy: the second gets "Song 2". The
    // unchanged score below gets none.
    OpenScore& first = editor.AddChangedScore(u"Song");
    OpenScore& second = editor.AddChangedScore(u"Song");
    editor.Window().AddNewScore(nullptr, u"Unchanged");
    saver.SaveChangedScores();
    // A second round replaces the copies of the first, so there are still two files at the end.
    saver.SaveChangedScoresAtOnce();
    AutoSaver(editor.Window(), folders, backups)
        .RecoverScores(); // they are in use: nothing is asked
    // From here on the copies are no longer in use, which is why the next saver asks about them
    // while the one just before did not.
    saver.EndSession({&first, &second});
    const std::vector<String> both = {u"Song 2", u"Song"};
    EXPECT_EQ(NamesIn(copies), both);

    // The next start offers them; when they are not wanted, they lie among the backups.
    AutoSaver next(editor.Window(), folders, backups);
    // One answer for two copies: the question is asked once for all of them.
    editor.answers = {{IDNO}};
    next.RecoverScores();
    EXPECT_TRUE(NamesIn(copies).empty());
    const std::vector<String> kept = {u"Song 2_1", u"Song_1"};
    EXPECT_EQ(NamesIn(folders.GetBackups()), kept);
}

// The next start looks in the scores' folder of that time.
TEST(AutoSaver, ItsCopiesMoveWithTheScoresFolder) {
    Editor editor;
    editor.AddChangedScore(u"Song");
    // Writes the copy into the folder that the window itself uses, so its move can be followed
    // below.
    editor.Window().KeepUnsavedScores();
    const DiskFolder before = editor.Window().GetFolders().GetAutoSaves();
    const std::vector<String> song = {u"Song"};
    EXPECT_EQ(NamesIn(before), song);
    const String folder = MakeFolder("elsewhere").GetPathString();
    editor.Window().SetScoresFolder(folder);
    EXPECT_TRUE(NamesIn(before).empty());
    EXPECT_EQ(NamesIn(editor.Window().GetFolders().GetAutoSaves()), song);
    // Reads the settings anew, which shows that the folder was stored and not just held by the
    // window.
    SettingsStorePair stored(u"Vellomar Software", u"Vellomar 4");
    EXPECT_EQ(stored.FindUser(u"Paths")->GetString(u"Scores"), folder);

    // The stored folder would also hold for the tests that follow, so it is taken back. The loop
    // then empties the place where the first copy was.
    editor.Window().SetScoresFolder(String());
    for (const DiskFile& file : before.ListFiles())
        file.Delete();
}

// However many windows it has.
TEST(CloseAll, AsksOnceForEachScore) {
    Editor editor;
    editor.AddChangedScore(u"Song");
    editor.Window().ExecuteCommand(Command::NewWindow, 0);
    ASSERT_EQ(editor.Window().GetScores().At(0).GetViewCount(), 2);
    // One answer more than is needed. A second question for the second window would use it up and
    // fail the count below, instead of leaving a dialog open without an answer.
    editor.answers = {{IDNO}, {IDNO}};
    editor.Window().ExecuteCommand(Command::CloseAll, 0);
    EXPECT_TRUE(editor.Window().GetScores().IsEmpty());
    EXPECT_EQ(editor.answers.size(), 1u);
    editor.answers.clear();
}

TEST(CloseView, PutsTheToolAway) {
    Editor editor;
    VellomarMainWindow& window = editor.Window();
    // After CloseView another score is still open, after CloseAll none is. The arrow tool has to
    // be back in both cases.
    for (const int command : {Command::CloseView, Command::CloseAll}) {
        // The scores are marked as unchanged, so closing asks nothing and no answers are queued.
        for (const WChar* const name : {u"Behind", u"In front"})
            window.AddNewScore(nullptr, name)->GetScore().SetModified(false);
        window.SetTool(std::make_unique<CreateBarsTool>(PartSelection(), window), EditContext());
        window.ExecuteCommand(command, 0);
        EXPECT_TRUE(window.GetTool()->IsArrowTool()) << command;
    }
}

// What was rescued is nowhere else until it is saved again.
TEST(AutoSaver, KeepsRescuedScoresThatWereNotSaved) {
    Editor editor;
    ScoreFolders folders;
    folders.SetScoresFolder(MakeFolder("rescued").GetPathString());
    const ScoreBackups backups(folders);
    // Plays the session that broke off: it leaves a copy of Song behind for the saver made further
    // down.
    AutoSaver crashed(editor.Window(), folders, backups);
    OpenScore& song = editor.AddChangedScore(u"Song");
    crashed.SaveChangedScores();
    crashed.EndSession({&song});
    // The first Song stays open, so it must no longer count as changed. Otherwise the saving below
    // would make a copy of it too, beside that of the rescued score.
    song.GetScore().SetModified(false);
    ASSERT_TRUE(DiskFile(folders.GetAutoSaves(), u"Broken", u"vlm").AppendText(u"no score"));

    AutoSaver saver(editor.Window(), folders, backups);
    // Yes to the rescue, then OK to the message about the file that is no score.
    editor.answers = {{IDYES}, {IDOK}};
    saver.RecoverScores();
    const std::vector<String> unreadable = {u"Broken_1"};
    EXPECT_EQ(NamesIn(folders.GetBackups()), unreadable);
    const OpenScoreList& scores = editor.Window().GetScores();
    // Rescued scores are added at the end of the list. This one has no file and counts as changed,
    // so it cannot be closed as if it were saved.
    const OpenScore& rescued = scores.At(scores.Count() - 1);
    EXPECT_TRUE(rescued.IsUntitled());
    EXPECT_TRUE(rescued.GetScore().IsModified());
    saver.SaveChangedScoresAtOnce(); // what was rescued makes room for what it has become
    saver.ScoreClosed(rescued);
    // After the new copy was made and the score was closed unsaved, one Song is left among the
    // backups, and no copy waits to be offered again.
    const std::vector<String> both = {u"Broken_1", u"Song_1"};
    EXPECT_EQ(NamesIn(folders.GetBackups()), both);
    EXPECT_TRUE(NamesIn(folders.GetAutoSaves()).empty());
}

// The desktop does not wait: each score is asked about, and what is neither saved nor given up is
// there at the next start.
TEST(VellomarMainWindow, KeepsUnsavedScoresWhenTheSessionEnds) {
    Editor editor;
    editor.AddChangedScore(u"Given up");
    editor.AddChangedScore(u"Kept");
    editor.AddChangedScore(u"Given up too");
    const DiskFolder copies = ScoreFolders().GetAutoSaves();
    size_t keptBeforeAnswer = 0;
    editor.whenAsked = [&] { keptBeforeAnswer = NamesIn(copies).size(); };
    // Four answers for three scores, in the order in which they were added. The Yes for "Kept"
    // opens a file dialog, as that score has no file yet, and the Cancel belongs to this dialog:
    // the score is neither saved nor given up.
    editor.answers = {{IDNO}, {IDYES}, {IDCANCEL}, {IDNO}};
    // The argument says that the session is ending. The answer is yes even though one saving was
    // broken off.
    EXPECT_TRUE(editor.Window().MayQuit(true));
    // Copies of all three exist before the first question is answered; those of the two given up
    // are gone afterwards.
    EXPECT_EQ(keptBeforeAnswer, 3u); // nobody may be there to answer
    const std::vector<String> kept = {u"Kept"};
    EXPECT_EQ(NamesIn(copies), kept);
    for (const DiskFile& file : copies.ListFiles())
        file.Delete();
}

// Whoever gave up his changes goes on with them when a plug-in has to stay.
TEST(VellomarMainWindow, KeepsCopiesForCrashesUntilItReallyEnds) {
    // Refuses to terminate, which makes MayQuit answer no after the question about the score has
    // already been answered.
    struct Stubborn : Plugin {
        using Plugin::Plugin;
        bool IsDllPlugin() const override { return true; }
        bool Terminate(bool) override { return false; }
    };
    Editor editor;
    editor.AddChangedScore(u"Going on");
    PluginList& plugins = editor.Window().GetPluginHost().GetPluginList();
    plugins.Add(std::make_unique<Stubborn>(plugins.GetOwner(), String(u"Stubborn"), FileName()));
    // The copy has to exist before the attempt to quit. The No below gives up the changes, but as
    // the editor goes on, the copy must outlast that answer.
    editor.Window().KeepUnsavedScores();
    editor.answers = {{IDNO}};
    EXPECT_FALSE(editor.Window().MayQuit());
    const DiskFolder copies = ScoreFolders().GetAutoSaves();
    const std::vector<String> kept = {u"Going on"};
    EXPECT_EQ(NamesIn(copies), kept);
    for (const DiskFile& file : copies.ListFiles())
        file.Delete();
}

TEST(ScoreSaver, AsksBeforeItReplacesWhatOthersWrote) {
    Editor editor;
    const DiskFolder folder = MakeFolder("shared");
    const DiskFile file(folder, u"Shared", u"vlm");
    OpenScore& score = editor.AddChangedScore(u"Shared");
    ScoreSaver& saver = editor.Window().GetSaver();
    ASSERT_TRUE(saver.SaveOpenScoreAs(score, file));
    // No answer is queued: saving again over the file that the editor wrote itself asks nothing.
    EXPECT_TRUE(saver.SaveOpenScore(score));
    const fs::path link = fs::path(folder.GetPathString().Chars()) / "Link.vlm";
    // The target is relative and is resolved from the link's own folder. A file reached through
    // the link must be known as the score that is already open.
    fs::create_symlink("Shared.vlm", link);
    EXPECT_EQ(editor.Window().GetScores().FindFile(DiskFile(String(link.c_str()))), &score);

    const DiskFolder backups = ScoreFolders().GetBackups();
    const size_t count = NamesIn(backups).size();
    // Six bytes of somebody else's take the place of the score's file. Their size is what tells
    // them apart in the checks below.
    ASSERT_TRUE(file.Delete() && file.AppendText(u"theirs"));
    editor.answers = {{IDNO}};
    EXPECT_FALSE(saver.SaveOpenScore(score));
    EXPECT_EQ(file.GetSize(), 6);
    editor.answers = {{IDYES}};
    EXPECT_TRUE(saver.SaveOpenScore(score));
    EXPECT_GT(file.GetSize(), 6);
    // Two files have been added since count was taken, and one of them must hold the others' six
    // bytes, so replacing a file loses nothing.
    EXPECT_EQ(NamesIn(backups).size(), count + 2);
    bool hasTheirs = false;
    for (const DiskFile& backup : backups.ListFiles())
        hasTheirs |= backup.GetSize() == 6;
    EXPECT_TRUE(hasTheirs);

    // Backups are deleted in time: nobody's work goes on there.
    const DiskFile backup = backups.ListFiles().back();
    // The OK closes a message that refuses the place; it is no consent to saving there.
    editor.answers = {{IDOK}};
    EXPECT_FALSE(saver.SaveOpenScoreAs(score, backup));
    EXPECT_TRUE(editor.Window().OpenFile(DiskFile(backups, u"Shared_1", u"vlm")));
    // A backup opens without a file of its own, so a later save has to ask for a name and does not
    // write into the backups.
    EXPECT_TRUE(editor.Window().GetCurrentScore()->IsUntitled());
    for (const DiskFile& each : backups.ListFiles())
        each.Delete();
}

// A file for an older version lacks some of the music: the score is not saved with it.
TEST(VellomarMainWindow, AFileForAnOlderVersionSavesNoScore) {
    Editor editor;
    OpenScore& score = editor.AddChangedScore(u"Old");
    // The first answer picks the second file type in the file dialog, the other one closes the
    // message that follows.
    editor.answers = {{IDOK, false, 1}, {IDOK}};
    editor.Window().ExecuteCommand(Command::ExportForOlderVersions, 0);
    EXPECT_TRUE(score.GetScore().IsModified());
    EXPECT_TRUE(score.IsUntitled());
    const DiskFile file(ScoreFolders().GetScores(), u"Old", u"vlm");
    // Shows that the file was written under the score's name, and clears it away for the tests
    // that follow.
    EXPECT_TRUE(file.Delete());
}

TEST(NotAgainMessages, ComeUntilTheUserHasHadEnough) {
    Editor editor;
    NotAgainMessages messages(editor.Window());
    // Two answers for three calls: the second ticks the box, so the third call must stay silent.
    editor.answers = {{IDOK}, {IDOK, true}};
    for (int i = 0; i < 3; ++i)
        messages.ShowNotAgainMessage(u"Out of tune.");
    // A No is asked again, unless it is remembered too.
    editor.answers = {{IDCANCEL, true}, {IDCANCEL, true}};
    // Again three calls and two answers. The first call lacks the last argument, so its No is
    // forgotten in spite of the tick and the second call asks once more. That No is remembered,
    // and the third call gives it back without a dialog.
    EXPECT_FALSE(messages.AskYesNoNotAgain(u"Tune it?", u"tune"));
    EXPECT_FALSE(messages.AskYesNoNotAgain(u"Tune it?", u"tune", true));
    EXPECT_FALSE(messages.AskYesNoNotAgain(u"Tune it?", u"tune", true));

    TreeNode preferences(u"Preferences");
    messages.Store(preferences);
    NotAgainMessages later(editor.Window());
    later.Load(preferences);
    // No answers are queued any more, so this passes only if the loaded settings keep the message
    // away.
    later.ShowNotAgainMessage(u"Out of tune.");
    EXPECT_TRUE(later.IsAnswerRemembered(u"tune"));
    later.ResetNotAgainMessages();
    EXPECT_FALSE(later.HasNotAgainSettings());
}

TEST(MissingLetters, AreToldOnceForEachScript) {
    Editor editor;
    NotAgainMessages messages(editor.Window());
    const GuiFont font(FontSpec{.faceName = u"Times New Roman", .size = 12});
    // Both letters are of one script, so the second must not be told. The spare answer would be
    // used up if it were.
    editor.answers = {{IDOK}, {IDOK}};
    for (const WChar* const typed : {u"\u592a", u"\u967d"}) {
        // TellMissingLetters is not given the text: what it tells comes from the measuring done
        // here.
        font.GetExtent(typed);
        TellMissingLetters(messages);
        EXPECT_EQ(editor.answers.size(), 1u);
    }
    editor.answers.clear();
}

TEST(ShortcutSets, OwnSetsAreKeptAndUsed) {
    Editor editor;
    HouseStyle base;
    FillDefaultHouseStyle(base);
    ShortcutSets sets;
    // An unknown name gives the default set, which Save refuses. The same set can be stored once
    // it has a name and a key of its own.
    const auto set = sets.LoadNamed(u"Nobody has it", base, nullptr);
    EXPECT_TRUE(set->IsDefaultSet());
    EXPECT_FALSE(sets.Save(*set));

    const KeyCode key(u'!');
    set->SetName(u"Mine");
    set->GetCommandState(Command::NewScore)->AddHotKey(key);
    EXPECT_TRUE(sets.Save(*set));
    const std::vector<String> names = {u"Mine\u00A0(user)", u"Standard"};
    // A new ShortcutSets finds the stored set by itself. The list marks it as the user's, with a
    // no-break space, while SetCommandSet below takes the plain name.
    EXPECT_EQ(ShortcutSets().ListSets(), names);
    editor.Window().SetCommandSet(u"Mine");
    EXPECT_EQ(editor.Window().GetKeyPressCommand(key), Command::NewScore);
}

// Menus are looked through again each time that one opens.
TEST(ShortcutSets, WhatTheUserSwitchedOffStaysGrey) {
    Editor editor;
    VellomarMainWindow& window = editor.Window();
    const auto choose = [&](int command) {
        window.MenuCommand(nullptr, CommandTable::Get().GetId(command));
    };
    const auto isUndoGrey = [&] {
        // The grey state is worked out when a menu opens, so it has to be brought up to date
        // before it is read.
        window.InitMenuPopup(nullptr, nullptr);
        const auto id = static_cast<UINT>(CommandTable::Get().GetId(Command::Undo));
        return (GetMenuState(window.GetMainMenu().GetHandle(), id, MF_BYCOMMAND) & MF_GRAYED) != 0;
    };
    const DiskFolder papers(DiskFolder::GetProgramFolder(), u"Manuscript paper");
    ASSERT_TRUE(window.OpenFile(DiskFile(papers, u"Piano.vlm")));
    EXPECT_TRUE(isUndoGrey());
    // Gives Undo something to take back. The item is therefore black before it is switched off,
    // and the last check cannot pass merely because there is nothing to undo.
    choose(Command::SelectAll);
    EXPECT_FALSE(isUndoGrey());
    window.GetCommandSet()->GetCommandState(Command::Undo)->SetEnabled(false);
    EXPECT_TRUE(isUndoGrey());
}

} // namespace
