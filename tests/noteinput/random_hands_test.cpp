/*
 * Drives the score editor with random yet repeatable clicks, drags, keys and commands, and checks
 * that the music survives them. ActOnce makes each action from the shared generator, which
 * BeginWithSeed must set before the first one. One fixture starts from empty staves and expects
 * them back after undoing everything. The other starts from an example score and, every few
 * actions, saves and reopens it in memory, comparing dumps, drawn regions and spacing of both
 * copies. Finish has to close open edits before anything is saved or undone. SEED, ROUNDS and
 * SCORE in the environment choose another run.
 */
#include "commands/command.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "document/score_file.h"
#include "graphics/pixels.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "platform/time.h"
#include "score/edits/respacer.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/stream/score_out_memory.h"
#include "support/test_score.h"
#include "view/commands/score_view_commands.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/editing_fixture.h"

#include <map>
#include <random>
#include <sstream>

namespace {

// Says yes to every question.
class Answers {
public:
    // A timer without a window is served by the message loop of this thread, so it also fires
    // inside the loop of a modal dialog, while the test itself is stuck in the call that opened
    // it.
    Answers() : timer_(SetTimer(nullptr, 0, 10, Answer)) {}
    // Without a window the system picks the id, so the timer can be stopped only by the value that
    // SetTimer returned.
    ~Answers() { KillTimer(nullptr, timer_); }

private:
    static void Answer(HWND, UINT, UINT_PTR, DWORD) {
        const HWND active = GetActiveWindow();
        // Enter is sent only if the active window of this thread has no window object of the
        // program, so that the editor's own windows don't receive stray keys.
        if (active && !FindWindowObject(active)) platform::RunCommand("key enter");
    }
    UINT_PTR timer_;
};

// Somebody who clicks, drags and types without a plan.
class RandomHands : public EditingTest {
protected:
    using EditingTest::EditingTest;

    // Without SEED the seed is 1, so a plain run repeats the same actions. To replay a failure,
    // set the same SEED and ROUNDS; the standard library must also be the same, as it decides how
    // a distribution turns random bits into numbers.
    void BeginWithSeed() {
        const char* const seed = std::getenv("SEED");
        random.seed(seed ? std::atoi(seed) : 1);
    }
    // ROUNDS replaces the usual count. A text that is no number counts as 0, and then the loops
    // over the rounds don't run at all.
    static int CountRounds(int usual) {
        const char* const rounds = std::getenv("ROUNDS");
        return rounds ? std::atoi(rounds) : usual;
    }
    // A random action may leave a text being edited or a mouse gesture going on. Both are closed
    // here, so that the score is complete when it is saved or undone.
    void Finish() {
        view->CommitTextEdit();
        view->GetMouseEditor().EndGesture();
    }
    // Finish comes first, since a text that is committed later could add a step again. The loop
    // ends only if each undo lowers the count of steps.
    void UndoAll() {
        Finish();
        while (CountSteps() > 0)
            music.GetHistory().Undo();
        Paint();
    }

    // The bounds of the distribution are inclusive, hence limit - 1: Below(4) gives 0 to 3. The
    // limit must be at least 1.
    int Below(int limit) { return std::uniform_int_distribution<>(0, limit - 1)(random); }
    // Often on something.
    POINT AnyPoint() {
        const VisiblePage& page = view->GetVisiblePages().front();
        const int count = page.regions.Count();
        // Three times out of four a drawn region is the target, if there are any. With no regions
        // the second test is skipped and draws no random number.
        if (count > 0 && Below(4) > 0) {
            const DrawnRegion& region = *std::next(page.regions.begin(), Below(count));
            // Regions are relative to their page, so the page's x is added before the middle of
            // the region is turned into pixels.
            return view->GetViewTransform().ScoreToPixel(
                {page.x + (region.left + region.right) / 2, (region.top + region.bottom) / 2});
        }
        const RECT client = view->GetClientRectangle();
        // Braces evaluate from left to right, so x takes its random number before y and a seed
        // gives the same point again.
        return {Below(client.right), Below(client.bottom)};
    }

    // Of eight equal chances, clicks and single keys get two each; drags, double clicks, typed
    // scripts and commands get one each.
    void ActOnce() {
        // Undo stands here twice, which doubles its share among the keys.
        constexpr uint32_t keys[] = {'A',
                                     'B',
                                     'C',
                                     'D',
                                     'E',
                                     'F',
                                     'G',
                                     'N',
                                     'R',
                                     'T',
                                     '0',
                                     '4',
                                     '5',
                                     '6',
                                     'C' | KeyCode::kCtrl,
                                     'X' | KeyCode::kCtrl,
                                     'V' | KeyCode::kCtrl,
                                     'Z' | KeyCode::kCtrl,
                                     'Z' | KeyCode::kCtrl,
                                     'Y' | KeyCode::kCtrl,
                                     'A' | KeyCode::kCtrl,
                                     '3' | KeyCode::kCtrl,
                                     VK_ESCAPE,
                                     VK_OEM_MINUS,
                                     VK_OEM_PERIOD,
                                     VK_LEFT | KeyCode::kExtended,
                                     VK_RIGHT | KeyCode::kExtended,
                                     VK_UP | KeyCode::kExtended,
                                     VK_DOWN | KeyCode::kExtended,
                                     VK_DELETE | KeyCode::kExtended,
                                     'E' | KeyCode::kShift,
                                     VK_RIGHT | KeyCode::kExtended | KeyCode::kShift,
                                     VK_RETURN};
        constexpr const char* typed[] = {"key ctrl+e", "key ctrl+k", "key ctrl+l", "key ctrl+t",
                                         "text ab-",   "key space",  "key escape", "key backspace",
                                         "key left",   "key ctrl+v", "key ctrl+b", "text x y",
                                         "key return", "key delete", "key ctrl+z"};
        constexpr int commands[] = {Command::AddBarAtEnd,
                                    Command::RespellNotesUpwards,
                                    Command::AlignInARow,
                                    Command::ResetPosition,
                                    Command::ResetDesign,
                                    Command::Flip,
                                    Command::HideOrShow,
                                    Command::ExchangeVoices1And2,
                                    Command::FilterEverything,
                                    Command::FilterLyrics,
                                    Command::FilterVoice1,
                                    Command::FilterTopNotesOfChords,
                                    Command::SelectBar,
                                    Command::FirstLineStyle,
                                    Command::FirstLineStyle + 1,
                                    Command::FirstLineStyle + 2,
                                    Command::FirstLineStyle + 3,
                                    Command::Play,
                                    Command::ExtendLineToNote,
                                    Command::ShowInAll,
                                    Command::FilterDynamics,
                                    Command::SelectMore,
                                    Command::MoveToStaveBelow,
                                    Command::MoveToOriginalStave,
                                    Command::ZoomOut,
                                    Command::ZoomIn};
        // Besides the listed commands, any id from InputNotes up to the one before FilterAgain may
        // be run. An id that is added between the two takes part by itself.
        constexpr int firstItemCommand = Command::InputNotes;
        constexpr int countOfItemCommands = Command::FilterAgain - Command::InputNotes;
        switch (Below(8)) {
        case 0:
        case 1:
            // Three clicks in four have no modifier. The fourth has Shift, and in half of these
            // cases Ctrl as well.
            return Click(AnyPoint(), kLeftButton,
                         KeyCode(Below(4) ? 0 : KeyCode::kShift | KeyCode::kCtrl * Below(2)));
        case 2:
            return Drag(AnyPoint(), AnyPoint(), KeyCode(Below(3) ? 0 : KeyCode::kShift),
                        Below(3) ? 0 : 160);
        case 3: {
            // The point is kept, as another call of AnyPoint would put the second click somewhere
            // else. The calls follow the order in which Windows reports a double click: down, up,
            // double click, up.
            const POINT at = AnyPoint();
            Click(at);
            view->OnMouseDoubleClick(kLeftButton, KeyCode(), at.x, at.y);
            return view->OnMouseUp(kLeftButton, KeyCode(), at.x, at.y);
        }
        case 4:
            return Drive({typed[Below(std::size(typed))]});
        case 5:
            DoViewCommand(*view, Below(2) ? commands[Below(std::size(commands))]
                                          : firstItemCommand + Below(countOfItemCommands));
            return;
        default:
            return Key(keys[Below(std::size(keys))]);
        }
    }

    std::mt19937 random;
    // Lives as long as the fixture, so questions during UndoAll are answered too. As a member it
    // is destroyed before the base class, and the timer stops before the editor goes.
    Answers answers;
};

class RandomHandsOnPaper : public RandomHands {
protected:
    // Starts with no staves and six bars. Each instrument is put behind the staves that exist by
    // then: the flute gets stave 0, the piano staves 1 and 2.
    RandomHandsOnPaper() : RandomHands(0, 6) {
        const EditContext building;
        for (const WChar* entry : {u"Instrument \"Flute\" {FullName \"Flute\"}",
                                   u"Instrument \"Piano\" {FullName \"Piano\" NumStaves \"2\"}"})
            music.GetInstruments().Create(DefaultInstrument(*ReadTreeNodeFromString(entry)),
                                          music.GetNumStaves(), building);
        // AnyPoint reads the visible pages and their regions, so the new staves are laid out and
        // painted before the first action.
        view->Refresh();
        Paint();
    }
};

TEST_F(RandomHandsOnPaper, LeaveAScoreThatCanBeUndone) {
    BeginWithSeed();
    for (int i = CountRounds(60); i > 0; --i) {
        ActOnce();
        // Painting after each action lets the next one aim at what is there now, and tries the
        // drawing code on every state in between.
        Paint();
    }
    UndoAll();
    for (int stave = 0; stave < music.GetNumStaves(); ++stave)
        for (int bar = 1; bar <= 6; ++bar)
            EXPECT_EQ("0 BarRest", Bar(bar, stave));
}

// Everything that a page shows: a line for each area, with the kind of its object.
std::string Drawing(const Page& page, Music& music, const PartSelection& part) {
    // Only the regions are of interest, not the pixels, so a tiny picture will do. The viewport
    // maps the whole page onto it.
    PixelPicture picture(60, 80);
    MusicPainter painter{part, ScreenPainting};
    DrawnRegionList regions;
    painter.SetSurface(&picture);
    painter.AttachMusic(&music);
    painter.SetRegionList(&regions);
    painter.SetViewport(60, 80, music.GetEngravingRules().GetPageW(part),
                        music.GetEngravingRules().GetPageH(part));
    PagePainter(page, painter).Draw();
    painter.AttachMusic(nullptr);
    painter.SetSurface(nullptr);
    std::ostringstream text;
    for (const DrawnRegion& region : regions)
        text << region.item->TypeId() << ' ' << int{region.kind} << ": " << region.left << ' '
             << region.top << ' ' << region.right << ' ' << region.bottom << '\n';
    return text.str();
}

// The first lines that differ, and what led there.
std::string FirstDifference(std::string a, std::string b) {
    std::erase(a, '\0'); // dumps are wide
    std::erase(b, '\0');
    std::istringstream as(a), bs(b);
    std::string before;
    for (std::string lineA, lineB;;) {
        const bool hasA = static_cast<bool>(std::getline(as, lineA));
        const bool hasB = static_cast<bool>(std::getline(bs, lineB));
        if (!hasA && !hasB) return "";
        // Comparing hasA with hasB finds a text that is merely longer. For "x" and "x" with an
        // empty line behind it, both lines are empty in the second round, yet only one was read.
        if (hasA != hasB || lineA != lineB) return before + lineA + "  |  " + lineB;
        // Keeps the last 600 characters and adds the line that was equal. From 650 characters the
        // first 50 are dropped, so the context may begin within a line.
        before = before.substr(before.size() > 600 ? before.size() - 600 : 0) + lineA + '\n';
    }
}

// The widths that the music asks for, whatever was changed by hand.
std::string ListGaps(const SpacingList& list) {
    std::ostringstream text;
    for (const Spacing& entry : list)
        text << entry.GetPosition() << ':' << entry.GetLastAutoSpace() << ' ';
    return text.str();
}

// Spaces every bar as if it had just been edited, and tells what changed.
std::string SpaceAnew(Music& music) {
    std::string changes;
    Respacer respacer(music, EditContext());
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        // The old widths are kept as text for all parts before the bar is spaced, because one
        // UpdateBar stands for all of them and the lists are then read again.
        std::map<int32_t, std::string> before;
        for (int32_t part : music.GetParts().GetPartIds())
            before[part] = ListGaps(music.GetScoreBar(bar).GetSpacings(part));
        respacer.UpdateBar(bar);
        for (const auto& [part, old] : before) {
            const std::string now = ListGaps(music.GetScoreBar(bar).GetSpacings(part));
            if (now != old)
                changes += "bar " + std::to_string(bar) + ", part " + std::to_string(part) + ": " +
                           old + " | " + now + '\n';
        }
    }
    return changes;
}

// SCORE is a file name without its ending, Song by default. The path is relative, so the tests
// must run in the directory that holds data.
std::unique_ptr<Score> OpenExample() {
    const char* const name = std::getenv("SCORE");
    const std::string path = std::string("data/Example Scores/") + (name ? name : "Song") + ".vlm";
    ScoreInFile in{DiskFile(String(path.c_str()))};
    return std::make_unique<Score>(in);
}

class RandomHandsOnExample : public RandomHands {
protected:
    RandomHandsOnExample() : RandomHands(OpenExample()) {}

    // Writes the whole document to memory and builds a second score from those bytes. The two can
    // then be compared while the first one stays open in the editor.
    std::unique_ptr<Score> SaveAndOpen() {
        ScoreOutMemory out{ScoreOutForm()};
        owner.GetScore().WriteDocument(out);
        ScoreInStream in(out.Finish(), ScoreInForm());
        return std::make_unique<Score>(in);
    }
};

TEST_F(RandomHandsOnExample, SeeWhatIsSaved) {
    const std::string before = DumpScore(music);
    BeginWithSeed();
    for (int i = CountRounds(12); i > 0; --i) {
        // Four actions between two checks: the usual 12 rounds make 48 actions.
        for (int action = 0; action < 4; ++action)
            ActOnce();
        Finish();
        music.GetSelectionList().Clear(EditContext()); // handles show only when selected
        Paint();
        const std::unique_ptr<Score> opened = SaveAndOpen();
        // The number in a failure counts down, so 12 means the first round of a usual run.
        ASSERT_EQ("", FirstDifference(DumpScore(music), DumpScore(opened->GetMusic()))) << i;
        const PartSelection& part = view->GetPart();
        // Both scores are drawn for the same part and page index, so a difference comes from the
        // scores and not from the view.
        for (const VisiblePage& page : view->GetVisiblePages())
            ASSERT_EQ("", FirstDifference(Drawing(*view->GetPage(page.index), music, part),
                                          Drawing(*opened->GetPages().GetPage(part, page.index),
                                                  opened->GetMusic(), part)))
                << i << ", page " << page.index;

        // Comes last, since it spaces the bars of the opened score anew, and the drawings have to
        // show the widths as they were read.
        ASSERT_EQ("", SpaceAnew(opened->GetMusic())) << i;
    }
    UndoAll();
    EXPECT_EQ("", FirstDifference(before, DumpScore(music)));
}

} // namespace
