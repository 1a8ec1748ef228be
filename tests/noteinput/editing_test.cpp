#include "gui/application/gui_framework.h"
#include "gui/application/gui_timer.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/mdi_frame_window.h"
#include "noteinput/editing_owner.h"
#include "platform/display/control_commands.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "score/bar_editor.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "view/geometry/score_geometry.h"
#include "view/sample_score.h"
#include "view/score_view.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

class Frame : public MDIFrameWindow {
public:
    Frame() : MDIFrameWindow(u"Editing") {}
    void OnSize(int width, int height) override { GetClient()->SetBounds(0, 0, width, height); }
};

// Empty 4/4 bars of a treble stave in a window, with mouse and keyboard.
class EditingTest : public testing::Test {
protected:
    explicit EditingTest(int staves = 1, int bars = 8) : owner(MakeScore(staves, bars)) {
        frame.Show();
        ScoreView::Settings settings;
        settings.isMaximized = true;
        view = new ScoreView(&frame, owner, owner, settings);
        owner.SetCurrentView(*view);
        Paint();
    }
    static std::unique_ptr<Score> MakeScore(int staves, int bars) {
        std::unique_ptr<Score> score = MakeSampleScore(staves, bars);
        Music& music = score->GetMusic();
        const EditContext building;
        for (const auto& stave : music.Staves())
            for (int bar = 1; bar <= bars; ++bar)
                BarEditor(*stave->GetBarAt(bar), music.GetMeter(bar), building)
                    .ClearVoices(true, true, kAllVoices);
        Respacer(music, building).ResetRange({1, 0}, {bars, kPastBarEnd});
        return score;
    }

    void Paint() { UpdateWindow(view->GetHandle()); }
    std::string Bar(int bar, int stave = 0) {
        return BarText(*music.GetStaveAt(stave).GetBarAt(bar));
    }
    std::string Selected() {
        return Utf8Buffer(TextRef(music.GetSelectionList().Describe())).Chars();
    }

    // --- The mouse: at a position of a bar, so many half spaces above the middle of the stave ---

    POINT PointAt(int bar, int position, int halfSpaces, int stave = 0) {
        const ScoreGeometry& geometry = view->GetGeometry();
        constexpr int halfNotehead = 20;
        constexpr int halfSpace = 16;
        const int page = geometry.GetPageRect(geometry.GetPageIndexOfBar(bar)).left;
        const int x =
            music.GetScoreBar(bar).GetXForPosition(kFullScore, position, true) + halfNotehead;
        const int y = geometry.GetStaveCentreY(stave, bar) + halfSpaces * halfSpace;
        return view->GetViewTransform().ScoreToPixel({page + x, y});
    }
    void Click(POINT at, int button = kLeftButton, KeyCode keys = KeyCode()) {
        view->OnMouseDown(button, keys, at.x, at.y);
        view->OnMouseUp(button, keys, at.x, at.y);
    }
    // Slow drags move things, quick ones do not.
    void Drag(POINT from, POINT to, KeyCode keys = KeyCode(), int milliseconds = 0) {
        view->OnMouseDown(kLeftButton, keys, from.x, from.y);
        if (milliseconds > 0) SleepMs(milliseconds);
        const POINT middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
        view->OnMouseMove(kLeftButton, keys, middle.x, middle.y);
        view->OnMouseMove(kLeftButton, keys, to.x, to.y);
        view->OnMouseUp(kLeftButton, keys, to.x, to.y);
    }
    int CountSteps() const { return music.GetHistory().UndoSteps().GetCount(); }
    void Key(uint32_t key) { view->OnKeyDown(KeyCode(key), 1); }
    void Type(const char* letters) {
        for (const char* letter = letters; *letter; ++letter)
            Key(static_cast<uint32_t>(*letter));
    }
    void SavePicture(const char* name) {
        Paint();
        if (const char* const folder = std::getenv("PICTURES"))
            platform::RunCommand(std::string("png ") + folder + "/" + name + ".png");
    }

    struct Framework {
        Framework() { StartGuiFramework(); }
    } framework;
    EditingOwner owner;
    Frame frame; // goes first, with the view
    Music& music = owner.GetMusic();
    ScoreView* view = nullptr;
};

TEST_F(EditingTest, ClicksEnterNotesAndChords) {
    owner.SetInputMode(Caret::NoteInput, EditContext());
    owner.SelectDefaultTool(EditContext());
    Click(PointAt(1, 512, 0));
    EXPECT_EQ("0 h r  512 q B4  768 q r", Bar(1));
    SavePicture("clicked");
    Click(PointAt(1, 512, 2));
    EXPECT_EQ("0 h r  512 q B4 D5  768 q r", Bar(1));
    Key('Z' | KeyCode::kCtrl);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(1));
}

TEST_F(EditingTest, TypedLettersFillBars) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABC");
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
    SavePicture("typed");
    for (int i = 0; i < 8; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ("0 BarRest", Bar(2));
    for (int i = 0; i < 8; ++i)
        Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
}

TEST_F(EditingTest, TheKeypadSetsWhatIsTypedNext) {
    Click(PointAt(1, 512, 0));
    Type("N5C");
    Key('E' | KeyCode::kShift);
    Key('G' | KeyCode::kShift);
    Key(VK_OEM_PERIOD); // dotted
    Type("D4"); // which takes the dot away
    Key(VK_OEM_MINUS); // flat
    Type("E0C");
    EXPECT_EQ("0 q C5 E5 G5  256 q. D5  640 e Eb5  768 e r  896 e C5", Bar(1));
    Type("5D");
    Key('T');
    Type("D");
    EXPECT_EQ("0 q D5~  256 q D5  512 h r", Bar(2));
    SavePicture("keypad");
}

TEST_F(EditingTest, TypedNotesFillATuplet) {
    Click(PointAt(1, 512, 0));
    Type("N4C");
    Key('3' | KeyCode::kCtrl);
    Type("DEF");
    EXPECT_EQ("0 Tuplet  0 e C5  85 e D5  170 e E5  256 e F5  384 e r  512 h r", Bar(1));
    SavePicture("tuplet");
}

TEST_F(EditingTest, ClicksSelectAndSlowDragsMove) {
    Type("N5CDEF");
    Key('N');
    Key(VK_ESCAPE);
    const int steps = CountSteps();
    Click(PointAt(4, 0, 16));
    EXPECT_EQ(steps, CountSteps()) << "nothing was selected";

    const POINT note = PointAt(1, 256, 2);
    Drag(note, {note.x, note.y - 10});
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    EXPECT_EQ(steps + 1, CountSteps()) << "it is selected";
    const Selection* const entry = music.GetSelectionList().GetFirst(PartSelection());
    ASSERT_TRUE(entry);
    EXPECT_EQ(256, entry->GetItem()->Position());

    Drag(note, PointAt(1, 256, 4), KeyCode(), 160);
    EXPECT_EQ("0 q C5  256 q F5  512 q E5  768 q F5", Bar(1));
    Key(VK_DOWN | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q E5  512 q E5  768 q F5", Bar(1));
    Key(VK_RIGHT | KeyCode::kExtended);
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q E5  512 q r  768 q F5", Bar(1));
}

class EditingStavesTest : public EditingTest {
protected:
    EditingStavesTest() : EditingTest(3, 8) {}
};

TEST_F(EditingStavesTest, DragsOfThePaperPanOrSelectAPassage) {
    const ScoreRect before = view->GetViewTransform().visible;
    const POINT blank = PointAt(2, 0, -60, 2);
    Drag(blank, {blank.x + 40, blank.y + 30});
    const ScoreRect after = view->GetViewTransform().visible;
    EXPECT_EQ(before.MovedBy(-160, 120), after);

    Click(PointAt(1, 512, 0));
    const std::string selected = Selected();
    EXPECT_NE("", selected);
    const KeyCode shift(KeyCode::kShift);
    Drag(PointAt(2, 0, 8), PointAt(4, 768, -8, 2), shift);
    const SelectionRange& range = music.GetSelectionList().GetRange();
    EXPECT_TRUE(music.GetSelectionList().IsRange());
    EXPECT_EQ(2, range.GetStartBar());
    EXPECT_EQ(4, range.GetEndBar());
    EXPECT_EQ(3, range.Staves().Count());
    SavePicture("passage");
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(selected, Selected());
}

TEST_F(EditingStavesTest, MusicIsCopiedPastedAndRepeated) {
    const std::string written = "0 q C5  256 q D5  512 q E5  768 q F5";
    Click(PointAt(1, 512, 0));
    Type("N5CDEF");
    Key('N');
    Click(PointAt(1, 900, 0)); // the bar
    Key('C' | KeyCode::kCtrl);
    Click(PointAt(2, 512, 1, 1));
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ(written, Bar(2, 1)) << Selected() << Utf8Buffer(TextRef(owner.lastMessage)).Chars();
    EXPECT_EQ("0 BarRest", Bar(2, 0));
    Key('R');
    EXPECT_EQ(written, Bar(3, 1)) << Selected();
    Key('X' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(3, 1));
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(written, Bar(3, 1));

    // A single note, into the middle of a longer one.
    Key(VK_ESCAPE);
    Click(PointAt(1, 256, 2));
    Key('R');
    EXPECT_EQ("0 q C5  256 q D5  512 q D5  768 q F5", Bar(1));
    SavePicture("pasted");
}

} // namespace
