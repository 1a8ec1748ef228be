/*
 * Builds scores of empty bars with repeat barlines, endings, jump texts and section ends, and
 * checks the order in which their bars are played. RepeatScore places the signs on the system
 * stave through calls that can be chained, and Order turns the resulting PerformanceOrder into a
 * string of bar numbers. Tests that care about parts of bars, passes or pauses read the entries
 * themselves. The list begins with an entry whose bar is not above zero, so the first bar played
 * is entry 1.
 */
#include "playback/order/performance_order.h"

#include "playback/words/default_words.h"
#include "score/bars/bar_number.h"
#include "score/housestyle/line_style.h"
#include "score/lines/repeat_time_line.h"
#include "score/playback/playback_data.h"
#include "score/signatures/special_barline.h"
#include "score/text/system_text_item.h"
#include "support/real_texts.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int kBar = 1024;

// "2:start 4:end 4:1. 5:2. 2:Segno 6:D.S. al Coda" and the like; texts that jump stand on the last
// beat.
class RepeatScore {
public:
    explicit RepeatScore(int bars) {
        const RealTexts texts;
        BuildEmptyScore(music_, 1, bars);
        // The words that texts are matched against belong to the playback data of the score, so
        // they are added before an order is asked for.
        AddDefaultWords(music_.GetPlaybackData());
    }

    RepeatScore& Barline(int bar, BarlineType type) {
        // Without a position, a start repeat stands at the start of its bar and other barlines at
        // the end.
        return Barline(bar, type, type == BarlineType::StartRepeat ? kBarStart : kBarEnd);
    }
    RepeatScore& Barline(int bar, BarlineType type, int16_t position) {
        Add(bar, std::make_shared<SpecialBarline>(type, position));
        return *this;
    }
    RepeatScore& Ending(int bar, int bars, const StyleId& style) {
        return EndingOf(bar, bars * kBar, style);
    }
    // As "1. 3.": a bit for each pass.
    RepeatScore& EndingFor(int bar, uint8_t passes) {
        // The style of a first ending is a mere start; the passes set below decide when the bar is
        // played. For example, 0b0101 means passes 1 and 3, and 0b1010 passes 2 and 4.
        Ending(bar, 1, StyleIds::LineSystemRepeat1st);
        const BarEditContext context(EditContext(), bar);
        for (Item* const item : music_.GetSystemStave().GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::RepeatTimeLine) item->SetPlayTimes(passes, context);
        return *this;
    }
    RepeatScore& EndingOf(int bar, int length, const StyleId& style) {
        Add(bar, std::make_shared<RepeatTimeLine>(int16_t{0}, length,
                                                  music_.GetHouseStyle().LineStyles().Find(style),
                                                  int16_t{0}, 0, int16_t{0}, 0));
        return *this;
    }
    // Bound to the bar end, a text at 768 lets its bar be played out before the jump; unbound, it
    // acts at its own position.
    RepeatScore& Text(int bar, const WChar* text, int position = 768, bool bindsToBarEnd = true) {
        TextStyle* const style =
            music_.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRepeat);
        auto item = std::make_shared<SystemTextItem>(static_cast<int16_t>(position),
                                                     StyledString(text, style));
        item->SetBindsToBarEnd(bindsToBarEnd, BarEditContext(EditContext(), bar));
        Add(bar, std::move(item));
        return *this;
    }

    // Marks the end of a section on the bar before, so bar has to be at least 2.
    RepeatScore& SongAt(int bar) {
        music_.GetScoreBar(bar - 1).SetSectionEnd(true, EditContext());
        TextStyle* const title =
            music_.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedTitle);
        Add(bar, std::make_shared<SystemTextItem>(int16_t{0}, StyledString(u"Evening", title)));
        return *this;
    }

    // Without a title.
    RepeatScore& StudyAt(int bar) {
        // The section end and a bar number that starts again at 1 have to be enough to mark a new
        // piece.
        music_.GetScoreBar(bar - 1).SetSectionEnd(true, EditContext());
        Add(bar, std::make_shared<BarNumber>(1));
        return *this;
    }

    std::string Order(bool followsRepeats = true, int startBar = 0) const {
        std::string text;
        const PerformanceOrder order(music_, followsRepeats, startBar);
        for (const PerformanceOrderEntry& entry : order.Entries())
            if (entry.bar > 0) text += std::to_string(entry.bar) + " ";
        return text;
    }
    const Music& GetMusic() const { return music_; }

private:
    void Add(int bar, std::shared_ptr<Item> item) {
        music_.GetSystemStave().GetBarAt(bar)->AddItem(std::move(item));
    }

    Music music_;
};

using enum BarlineType;

} // namespace

TEST(PerformanceOrder, RepeatsEndingsAndJumpsArePlayedAsMusiciansDo) {
    RepeatScore score(8);
    score.Barline(2, StartRepeat).Barline(4, EndRepeat);
    score.Ending(4, 1, StyleIds::LineSystemRepeat1st).Ending(5, 1, StyleIds::LineSystemRepeat2nd);
    score.Text(2, u"Segno", 0).Text(3, u"To Coda").Text(6, u"D.S. al Coda").Text(7, u"CODA", 0);
    // "To Coda" is passed over both times during the repeat and followed after the jump from bar 6
    // back to 2, so bar 3 then leads to 7.
    EXPECT_EQ(score.Order(), "1 2 3 4 2 3 5 6 2 3 7 8 ");
    EXPECT_EQ(score.Order(false), "1 2 3 4 5 6 7 8 ");
}

TEST(PerformanceOrder, FollowsWhatTheSignsSay) {
    struct Case {
        const char* name;
        RepeatScore score;
        const char* order;
    };
    // The signs are added below by index, so a row inserted here shifts the numbers of those after
    // it.
    Case cases[] = {
        {"from the beginning", RepeatScore(3), "1 2 1 2 3 "},
        {"two repeats without a start", RepeatScore(4), "1 2 1 2 3 4 3 4 "},
        {"three times", RepeatScore(2), "1 2 1 2 1 2 "},
        {"da capo al fine", RepeatScore(4), "1 2 2 3 4 1 2 "},
        {"a name", RepeatScore(4), "1 4 "},
        {"no fine", RepeatScore(2), "1 2 1 2 "},
        {"endings for three passes", RepeatScore(3), "1 2 1 2 1 3 "},
        {"one ending alone", RepeatScore(3), "1 2 1 3 "},
        {"repeats in a coda", RepeatScore(6), "1 2 3 1 2 4 5 4 6 "},
        {"a second ending alone", RepeatScore(5), "1 2 1 2 3 4 5 4 5 "},
        {"endings that take turns", RepeatScore(4), "1 2 1 3 1 2 1 3 4 "},
        {"3x", RepeatScore(2), "1 2 1 2 1 2 "},
        {"da capo without full stops, al coda", RepeatScore(4), "1 2 3 1 4 "},
        {"a number without a repeat", RepeatScore(3), "1 2 3 "},
        {"repeats within the second song", RepeatScore(6), "1 2 3 4 3 4 5 6 3 "},
        {"a trio with a heading, then a song", RepeatScore(5), "1 2 3 4 1 2 5 "},
        {"an ending for the last time", RepeatScore(5), "1 2 1 3 1 4 5 "},
        {"a text about one pass", RepeatScore(2), "1 2 1 2 "},
        {"a text about each pass", RepeatScore(2), "1 2 1 2 "},
        {"a study without a title", RepeatScore(4), "1 2 3 4 3 4 "},
    };
    cases[0].score.Barline(2, EndRepeat);
    cases[1].score.Barline(2, EndRepeat).Barline(4, EndRepeat);
    cases[2].score.Barline(2, EndRepeat).Text(1, u"Play 3 times");
    // After the da capo the repeat of bar 2 is not taken again, so "Fine" ends the piece the first
    // time it is reached. The extra word and the double space must not hide the jump.
    cases[3]
        .score.Barline(2, StartRepeat)
        .Barline(2, EndRepeat)
        .Text(2, u"Fine")
        .Text(4, u"Menuetto Da  Capo al Fine");
    cases[4].score.Text(1, u"Go to A").Text(4, u"Mark A", 0);
    cases[5].score.Text(2, u"D. C.");
    cases[6].score.Barline(2, EndRepeat).Ending(2, 1, StyleIds::LineSystemRepeat1stN2nd);
    cases[6].score.Ending(3, 1, StyleIds::LineSystemRepeat3rd);
    cases[7].score.Barline(2, EndRepeat).Ending(2, 1, StyleIds::LineSystemRepeat1st);
    // The repeat at bar 5 has no start sign and goes back to bar 4, where the coda begins, not to
    // bar 1.
    cases[8].score.Text(1, u"Segno", 0).Text(2, u"To Coda").Text(3, u"D.S. al Coda");
    cases[8].score.Text(4, u"Coda", 0).Barline(5, EndRepeat);
    cases[8].score.Ending(5, 1, StyleIds::LineSystemRepeat1st);
    cases[8].score.Ending(6, 1, StyleIds::LineSystemRepeat2nd);
    // The next repeat goes back to bar 4, behind the second ending, so bar 3 is played once.
    cases[9].score.Barline(2, EndRepeat).Ending(3, 1, StyleIds::LineSystemRepeat2nd);
    cases[9].score.Barline(5, EndRepeat);
    cases[10].score.EndingFor(2, 0b0101).Barline(2, EndRepeat);
    cases[10].score.EndingFor(3, 0b1010).Barline(3, EndRepeat);
    cases[11].score.Barline(2, EndRepeat).Text(2, u"(3x)");
    cases[12].score.Text(1, u"To Coda").Text(3, u"DC al Coda").Text(4, u"Coda", 0);
    // A count without a repeat barline has nothing to act on.
    cases[13].score.Barline(2, Final).Text(2, u"Play 3 times");
    // Both the repeat and the da capo go back to bar 3, where the song begins, instead of to bar
    // 1.
    cases[14].score.SongAt(3).Barline(4, EndRepeat).Text(3, u"Fine").Text(6, u"D.C. al Fine");
    // The section from bar 3 has no "Fine" of its own, so its da capo goes back to bar 1, ends at
    // bar 2 and then leads on to the song at bar 5.
    cases[15].score.Text(2, u"Fine").SongAt(3).Text(4, u"D.C. al Fine").SongAt(5);
    cases[16].score.Barline(2, EndRepeat).Ending(2, 1, StyleIds::LineSystemRepeat1st);
    // The da capo in the second ending brings the third pass, which takes the ending in bar 4.
    cases[16].score.Ending(3, 1, StyleIds::LineSystemRepeat2ndClosed).Text(3, u"D.C.");
    cases[16].score.Ending(4, 1, StyleIds::LineSystemRepeat3rd);
    // "1x" and "2x" in these two texts name passes and are no count of repeats, so the bars are
    // played twice as usual.
    cases[17].score.Barline(2, EndRepeat).Text(1, u"Tacet 1x", 0);
    cases[18].score.Barline(2, EndRepeat).Text(1, u"1x: p, 2x: f", 0);
    cases[19].score.StudyAt(3).Barline(4, EndRepeat);
    for (const Case& test : cases)
        EXPECT_EQ(test.score.Order(), test.order) << test.name;
}

TEST(PerformanceOrder, AnEndingReachesToTheNextBarline) {
    // An ending drawn a tick or a whole beat short of its barline must still count for the whole
    // bar.
    for (const int length : {kBar, kBar - 1, 768}) {
        RepeatScore score(4);
        score.Barline(2, EndRepeat).EndingOf(2, length, StyleIds::LineSystemRepeat1st);
        score.EndingOf(3, length, StyleIds::LineSystemRepeat2nd);
        EXPECT_EQ(score.Order(), "1 2 1 3 4 ") << length;
    }
}

TEST(PerformanceOrder, ABarThatIsNeverReachedIsPlayedStraightOn) {
    RepeatScore score(4);
    score.Text(1, u"Go to A").Text(4, u"Mark A", 0);
    // The jump from bar 1 to 4 skips bar 2, so a start there ignores the jump and plays on from
    // bar 2. Bar 4 does occur in the usual order, which is therefore kept whole, bar 1 included.
    EXPECT_EQ(score.Order(true, 2), "2 3 4 ");
    EXPECT_EQ(score.Order(true, 4), "1 4 ");
}

TEST(PerformanceOrder, AnUpbeatsRepeatSplitsItsBar) {
    RepeatScore score(2);
    score.Barline(2, EndRepeat, 768);
    const PerformanceOrder order(score.GetMusic(), true);
    // The entries are the leading one, bar 1, bar 2 up to 768, bar 1 again, bar 2 up to 768 and
    // then the rest of bar 2.
    ASSERT_EQ(order.GetCount(), 6);
    EXPECT_EQ(order[2].end, 768);
    EXPECT_EQ(order[4].end, 768);
    EXPECT_EQ(order[4].pass, 2);
    EXPECT_EQ(order[5].start, 768); // what follows the repeat is new
    EXPECT_EQ(order[5].pass, 1);
}

TEST(PerformanceOrder, TheNextRepeatGoesBackIntoTheBarOfAnUpbeat) {
    RepeatScore score(4);
    score.Barline(2, EndRepeat, 768).Barline(4, EndRepeat);
    // The second repeat goes back to 768 in bar 2, right behind the first one, so bar 2 is printed
    // once more before 3 and 4.
    EXPECT_EQ(score.Order(), "1 2 1 2 2 3 4 2 3 4 ");
}

TEST(PerformanceOrder, AJumpIsTakenWhereItsTextStandsWhenThatIsWanted) {
    RepeatScore score(3);
    score.Text(1, u"Fine", 512, false).Text(2, u"D.C. al Fine", 256, false);
    const PerformanceOrder order(score.GetMusic(), true);
    // Entries 1 and 2 are the pieces of bar 1 before and after 512. Bar 2 stops at 256 for the
    // jump, and the return ends at the "Fine".
    ASSERT_EQ(score.Order(), "1 1 2 1 "); // the bar of the "Fine" in two pieces
    EXPECT_EQ(order[3].end, 256);
    EXPECT_EQ(order[4].end, 512);
}

TEST(PerformanceOrder, AFineBetweenPiecesIsFollowedByAPause) {
    const auto findPauses = [](const RepeatScore& score) {
        std::string bars;
        const PerformanceOrder order(score.GetMusic(), true);
        for (const PerformanceOrderEntry& entry : order.Entries())
            if (entry.GetPause(score.GetMusic()) > 0) bars += std::to_string(entry.bar) + " ";
        return bars;
    };
    RepeatScore pieces(6);
    pieces.Text(2, u"Fine").Text(4, u"Fine").Text(6, u"Fine");
    // The last "Fine" has no piece after it and gets no pause.
    EXPECT_EQ(findPauses(pieces), "2 4 ");
    RepeatScore songs(4);
    songs.Text(2, u"Fine").SongAt(3).Text(4, u"Fine");
    EXPECT_EQ(findPauses(songs), "2 ");
    RepeatScore daCapo(4);
    daCapo.Text(2, u"Fine").Text(4, u"D.C. al Fine");
    // Here "Fine" is where the da capo ends, so the music runs on past it the first time.
    EXPECT_EQ(findPauses(daCapo), "");
    RepeatScore second(6); // the second piece has a Fine of its own
    second.Text(2, u"Fine").Text(3, u"Segno", 0).Text(4, u"Fine").Text(6, u"D.S. al Fine");
    EXPECT_EQ(second.Order(), "1 2 3 4 5 6 3 4 ");
    // The "Fine" in bar 4 serves the jump back to the Segno and gives no pause; the one in bar 2
    // closes the first piece.
    EXPECT_EQ(findPauses(second), "2 ");
}

TEST(PerformanceOrder, AHymnalIsPlayedToItsEnd) {
    constexpr int hymns = 180;
    constexpr int verses = 6;
    RepeatScore score(hymns);
    for (int bar = 1; bar <= hymns; ++bar) {
        if (bar > 1) score.SongAt(bar);
        score.Barline(bar, EndRepeat).Text(bar, u"Play 6 times");
    }
    const PerformanceOrder order(score.GetMusic(), true);
    EXPECT_FALSE(order.IsCutOff());
    // One leading entry and 180 * 6 bars make 1081 entries, which must stay within the limit that
    // IsCutOff reports on.
    EXPECT_EQ(order.GetCount(), 1 + hymns * verses);
}
