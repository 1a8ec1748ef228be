/*
 * Checks that signs, lines and clefs at the end of one song leave the song after it alone. The
 * fixture builds both songs through the same commands and keys a user has, so each test begins
 * with a break and a title behind bar 2. The tests then work on bar 2 or across the break and read
 * song limits, meters and clefs from the music.
 */
#include "commands/command.h"
#include "score/bars/songs.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/signatures/clef.h"
#include "score/staves/stave_state.h"
#include "view/commands/line_commands.h"
#include "view/commands/text_commands.h"
#include "view/placing_fixture.h"
#include "view/tools/time_signature_tool.h"
#include "view/tools/tool_use.h"

namespace {

// Below the song of two bars another one begins, with a note.
class SongEndsTest : public PlacingTest {
protected:
    // The order matters: the break comes first, then the title in bar 3 that starts the second
    // song, then its note. The last two keys leave note input and the selection.
    SongEndsTest() {
        SelectBarline(2);
        Do(Command::SystemBreakOrText);
        SelectNotes(3, kBarStart, 3, kBarEnd);
        CreateText(*view, StyleIds::TextSystemPageAlignedTitle);
        Drive({"text Song", "key escape"});
        Click(PointAt(3, 0, 0));
        Type("N5C");
        Key(VK_ESCAPE);
        Key(VK_ESCAPE);
    }
    StyleId ClefAt(int bar) {
        return music.GetStaveAt(0)
            .GetPartStateAtBar(PartSelection(), bar, kBeforeBarStart)
            .GetClef()
            ->GetClefStyle(PartSelection())
            ->GetId();
    }
};

TEST_F(SongEndsTest, ATimeBehindTheLastNoteMakesABarOfItsSong) {
    ASSERT_EQ(FindSong(music, 1).end, 3);
    for (const bool atBarline : {false, true}) {
        atBarline ? SelectBarline(2) : Click(PointAt(2, 768, 8));
        EXPECT_EQ(GetBarNumberForNewSign(*view), 3);
        UseTool(*view, std::make_unique<TimeSignatureTool>(
                           PartSelection(), owner,
                           TimeSignatureTool::Time{.groups = BeamGroups(3, 4), .text = u"3"}));
        EXPECT_EQ(FindSong(music, 1).end, 4);
        EXPECT_EQ(music.GetBarLength(3), 3 * kQuarterNote);
        EXPECT_EQ(music.GetMeter(4).BarLength(), kWholeNote);
        // Undoes until the added bar is gone, so that the second round starts from the same music
        // as the first.
        while (music.GetNumBars() > 8)
            Key('Z' | KeyCode::kCtrl);
    }
    Click(PointAt(2, 768, 8));
    Do(Command::RehearsalMark);
    EXPECT_FALSE(music.GetSystemStave().GetBarAt(3)->FindItem(TypeCode::RehearsalMark, 0, 0));
}

TEST_F(SongEndsTest, LinesEndWithTheirSong) {
    Click(PointAt(2, 512, 7));
    CreateLine(*view, StyleIds::LineStaffOctavaPlus8);
    for (int i = 0; i < 4; ++i)
        Do(Command::Play);
    // The line starts at 512 and stays 512 long, which is the end of a bar of 1024, although the
    // command was given four times.
    EXPECT_EQ(Lines(), "2 512 512");
}

TEST_F(SongEndsTest, AClefThatIsDraggedAwayLeavesTheNextSongItsOwn) {
    ClefStyle* const bass = music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass);
    const StyleId before = ClefAt(3);
    Item* clef = nullptr;
    {
        // The bass clef stands in bar 4, inside the second song. Dragged to bar 1 it holds for bar
        // 2, but the song from bar 3 on must keep the clef it had before.
        const ScopedEdit edit(music, u"Clef");
        clef = ItemPlacer(music, edit)
                   .Add(music.GetStaveAt(0), 4, std::make_shared<Clef>(bass, int16_t{512}));
    }
    const POINT from = PointOn(*clef);
    const POINT to = PointAt(1, 512, 0);
    Drag(from, to, KeyCode(), 160);
    EXPECT_EQ(clef->GetBar()->GetIndex(), 1);
    EXPECT_TRUE(ClefAt(2) == bass->GetId());
    EXPECT_TRUE(ClefAt(3) == before);
    SavePicture("clef");
}

} // namespace
