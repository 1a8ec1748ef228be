#include "noteinput/editing_fixture.h"
#include "score/lines/line.h"
#include "score/system_stave.h"
#include "view/commands/line_commands.h"
#include "view/commands/score_view_commands.h"

namespace {

// Two bars of crotchets, C to C, and empty ones after them.
class PlacingTest : public EditingTest {
protected:
    PlacingTest() {
        Click(PointAt(1, 512, 0));
        Type("N5CDEFGABCN");
        Key(VK_ESCAPE);
    }
    // "bar position length", of lines with the selected end.
    std::string Lines() {
        std::string lines;
        for (int bar = 0; bar <= music.GetNumBars(); ++bar) {
            for (const Item* item : music.GetStaveAt(0).GetBarAt(bar)->Items()) {
                if (!item->IsLine()) continue;
                if (!lines.empty()) lines += "  ";
                lines += std::to_string(bar) + " " + std::to_string(item->Position()) + " " +
                         std::to_string(static_cast<const Line*>(item)->GetDuration());
            }
        }
        return lines;
    }
    void SelectNotes(int fromBar, int from, int toBar, int to) {
        const ScopedEdit edit(music, u"Select");
        music.GetSelectionList().SelectRange(SelectionRange(0, fromBar, from, 0, toBar, to), edit);
    }
    bool Do(int command) { return DoViewCommand(*view, command); }
};

TEST_F(PlacingTest, ALineStartsAtTheSelectedNoteAndIsTakenOn) {
    constexpr int toNextNote = 195;
    constexpr int toNoteBefore = 240;
    Click(PointAt(1, 512, 3));
    const int steps = CountSteps();
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    EXPECT_EQ(CountSteps(), steps + 1);
    EXPECT_EQ("1 512 256", Lines());
    Do(toNextNote);
    Do(toNextNote);
    EXPECT_EQ("1 512 768", Lines());
    Do(toNoteBefore);
    EXPECT_EQ("1 512 512", Lines());
    SavePicture("slur");
    for (int i = 0; i < 4; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("", Lines());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("1 512 256", Lines());
}

TEST_F(PlacingTest, LinesGoAlongASelectedPassage) {
    struct Case {
        StyleId style;
        int toBar;
        int to;
        const char* line;
    };
    const Case cases[] = {
        {StyleIds::LineStaffSlurDown, 2, 256, "1 256 1024"}, // from the first note to the last
        {StyleIds::LineStaffSlurDown, 2, kBarEnd, "1 256 1536"},
        {StyleIds::LineStaffHairpinCrescendo, 2, 256, "1 256 1280"}, // the last one is covered
        {StyleIds::LineStaffOctavaPlus8, 2, kBarEnd, "1 256 1792"},
    };
    for (const Case& each : cases) {
        SelectNotes(1, 256, each.toBar, each.to);
        CreateLine(*view, each.style);
        EXPECT_EQ(each.line, Lines());
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("", Lines());
        EXPECT_TRUE(music.GetSelectionList().IsRange());
    }
}

TEST_F(PlacingTest, AClickPlacesTheLineOfTheTool) {
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffPedal);
    EXPECT_EQ("", Lines());
    Click(PointAt(2, 256, -12));
    EXPECT_EQ("2 256 256", Lines());
    Click(PointAt(2, 512, -12)); // the tool is gone
    EXPECT_EQ("2 256 256", Lines());
}

} // namespace
