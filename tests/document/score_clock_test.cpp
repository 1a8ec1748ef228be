/*
 * Checks the conversion between places in a score and playing time, which is counted in
 * hundred-thousandths of a second. Scores are built with plain EditContexts, then a
 * PlainScoreContext hands out the ScoreDataCache that answers the questions. That one cache stays
 * in use while a tempo text, a fermata, a longer line or a title page is edited in, so stale
 * answers after an edit or after Undo would show up. Each ScopedEdit closes with its inner block
 * before the clock is asked again.
 */
#include "document/score_data_cache.h"

#include "core/tree/tree_node_reader.h"
#include "document/blank_score.h"
#include "document/plain_score_context.h"
#include "document/score.h"
#include "document/title_page.h"
#include "score/bars/title_page_bar.h"
#include "score/edits/new_line.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/playback/playback_data.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/real_texts.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

TEST(ScoreClock, FollowsTempiAndFermatas) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    music.AddBars(2, 2, kWholeNote, EditContext());
    auto stave = std::make_shared<Stave>(music);
    // The stave gets one Bar per entry of the music, counting from entry 0, before it is inserted.
    for (int bar = 0; bar < music.GetNumBarEntries(); ++bar)
        stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(bar)));
    music.InsertStave(stave, 0, EditContext());
    stave->GetBarAt(1)->AddItem(MakeChord(0, {35}, 768));
    NoteRest& last = static_cast<NoteRest&>(*stave->GetBarAt(1)->AddItem(MakeChord(768, {35})));

    const PlainScoreContext context(*score);
    ScoreDataCache& clock = *context.GetScoreDataCache();
    // The values are the place in the playing order, the bar and the position within it. With
    // nothing repeated or left out, the first two agree.
    const PlayPosition secondBar{2, 2, 0};
    EXPECT_EQ(clock.TimeOfPosition(secondBar), 240000); // 100 crotchets a minute

    TextStyle* const tempo = music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo);
    {
        ScopedEdit edit(music, u"Tempo");
        music.GetSystemStave().GetBarAt(1)->AddItemUndoable(
            std::make_shared<SystemTextItem>(int16_t{0}, StyledString(u"q = 120", tempo)), edit);
    }
    // At 120 a crotchet takes half a second, so bar 1 shrinks from 240000 to 4 × 50000.
    EXPECT_EQ(clock.TimeOfPosition(secondBar), 200000);
    {
        constexpr int fermata = 13;
        ScopedEdit edit(music, u"Fermata");
        last.SetArtic(1 << fermata, last.GetBar()->Context(edit));
    }
    // The fermata adds 143750 to the 200000 of bar 1.
    EXPECT_EQ(clock.TimeOfPosition(secondBar), 343750);
    // Bar 2 is back at the plain tempo: 343750 + 200000.
    EXPECT_EQ(clock.TimeOfPosition({3, 3, 0}), 543750);
    // 443750 is 100000 into bar 2, half of its 200000, hence half of 1024.
    EXPECT_EQ(clock.ScorePositionOfTime(443750).position, 512);
    // Takes back the fermata alone. The tempo text stays, so the answer is 200000 and not 240000.
    music.GetHistory().Undo();
    EXPECT_EQ(clock.TimeOfPosition(secondBar), 200000);
}

TEST(ScoreClock, IsRightAgainAfterALineThatGrewIsShortAgain) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    music.AddBars(2, 2, kWholeNote, EditContext());
    LineStyle& style = *music.GetHouseStyle().LineStyles().Find(StyleIds::LineSystemTempoRit);
    Bar& bar = *music.GetSystemStave().GetBarAt(1);
    NewLine values;
    values.duration = kQuarterNote;
    auto& line = static_cast<Line&>(*bar.AddItem(MakeLine(style, values)));
    const PlainScoreContext context(*score);
    ScoreDataCache& clock = *context.GetScoreDataCache();
    const int64_t before = clock.Duration();
    {
        ScopedEdit edit(music, u"Longer");
        line.SetDuration(kWholeNote, bar.Context(edit));
    }
    // The longer line must change the duration, or the comparison after Undo would prove nothing.
    EXPECT_NE(clock.Duration(), before);
    music.GetHistory().Undo();
    EXPECT_EQ(clock.Duration(), before);
}

TEST(ScoreClock, TitlePagesTakeNoTime) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    music.AddBars(2, 2, kWholeNote, EditContext());
    auto stave = std::make_shared<Stave>(music);
    for (int bar = 0; bar < music.GetNumBarEntries(); ++bar)
        stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(bar)));
    stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    music.InsertStave(stave, 0, EditContext());
    const PlainScoreContext context(*score);
    ScoreDataCache& clock = *context.GetScoreDataCache();
    const int64_t before = clock.Duration();
    {
        ScopedEdit edit(music, u"Title page");
        ASSERT_TRUE(AddTitlePage(*score, edit));
    }
    EXPECT_EQ(clock.Duration(), before);
    // The title page is bar 1 and isn't played, so the first place in the playing order belongs to
    // bar 2.
    EXPECT_EQ(clock.GetOrder().GetStart(), (PlayPosition{1, 2, 0}));

    // Players that come later, above the others too, show nothing there either.
    const DefaultInstrument singer(*ReadTreeNodeFromString(u"Data { FullName \"Voice\" }"_s));
    // After the first pass the old stave has moved from 0 to 1, so 2 is a place below both.
    for (const int place : {0, 2}) {
        music.GetInstruments().Create(singer, place, EditContext());
        EXPECT_TRUE(IsTitlePage(music, 1));
        const Stave& added = music.GetStaveAt(place);
        // Bar 1 switches to a type without lines, and from bar 2 the stave is back to its initial
        // type.
        EXPECT_EQ(added.GetStaveTypeAt(1, 0, PartSelection())->StaveLines, 0);
        EXPECT_EQ(added.GetStaveTypeAt(2, 0, PartSelection()), added.GetInitialStaveType());
    }
}

// At 100 crotchets a minute a bar takes 2.4 seconds, and so do four beats of silence.
TEST(ScoreClock, RestsBetweenPieces) {
    const RealTexts texts; // the words of new scores
    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    music.AddBars(2, 2, kWholeNote, EditContext());
    const PlainScoreContext context(*score);
    ScoreDataCache& clock = *context.GetScoreDataCache();
    {
        TextStyle* const repeat =
            music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRepeat);
        ScopedEdit edit(music, u"Fine");
        music.GetSystemStave().GetBarAt(1)->AddItemUndoable(
            std::make_shared<SystemTextItem>(int16_t{768}, StyledString(u"Fine", repeat)), edit);
    }
    // Bar 1 and the silence after it take 240000 each.
    EXPECT_EQ(clock.TimeOfPosition({2, 2, 0}), 480000);
    EXPECT_EQ(clock.TimeOfPosition({1, 1, 1024}), 240000);
    // A time within the silence, here 60000 into it, still belongs to the end of bar 1.
    EXPECT_EQ(clock.ScorePositionOfTime(300000), (PlayPosition{1, 1, 1024}));
    // Three bars and one silence: 4 × 240000.
    EXPECT_EQ(clock.Duration(), 960000);
}

TEST(ScoreClock, SaysWhatIsWrittenOverABar) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    music.AddBars(2, 2, kWholeNote, EditContext());
    const PlainScoreContext context(*score);
    ScoreDataCache& clock = *context.GetScoreDataCache();
    // Bar 2 starts after one bar of 2.4 seconds; three bars make 7.2.
    EXPECT_EQ(clock.GetBarTimes(2), std::vector{u"2.4\""_s});
    EXPECT_EQ(clock.GetDuration(), u"7.2\""_s);

    VideoSettings& video = music.GetPlaybackData().video;
    // 300000 is 3.0 seconds, 60000 past the start of bar 2. That is one crotchet, so the point
    // falls on position 256 and its location reads 2.2, bar and beat.
    video.AddHitPoint({300000, u"Door"}, true, EditContext());
    EXPECT_TRUE(clock.GetHitPoints(1).empty());
    const auto marks = clock.GetHitPoints(2);
    ASSERT_EQ(marks.size(), 1);
    EXPECT_EQ(marks[0].position, 256);
    EXPECT_EQ(marks[0].text, u"3.0\" 2.2 Door"_s);
    video.SetShowLocation(false, EditContext());
    video.SetShowTimeCode(false, EditContext());
    // Without the time and the location, the name alone remains.
    EXPECT_EQ(clock.GetHitPoints(2)[0].text, u"Door"_s);
}
