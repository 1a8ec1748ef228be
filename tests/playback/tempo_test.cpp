/*
 * Renders scores with tempo marks, words, lines, fermatas and repeats and checks the tempo events
 * or the seconds at which a tick is reached. A quarter is 256 ticks and a bar of four quarters
 * 1024, and tick times count along the performance, so a repeated bar has later ticks than its
 * first time. The scores begin with a tempo of 100, which is why the expected lists start with it
 * even when a mark stands at the very beginning.
 */
#include "playback/played_score.h"

#include "core/text/text_buffer.h"

#include <gtest/gtest.h>

namespace {

// The same number picks the entry in the articulation options and follows the "!" in the written
// notes. The tests resize the list to 16 first, so that this index exists.
constexpr int kFermata = 13;

using Notes = std::vector<PlayedNote>;

// A tempo event holds microseconds per quarter, so 800000 becomes 60000000 / 800000 = 75 quarters
// a minute. Adding 0.5 before the cast rounds to the nearest whole number.
std::vector<int> TempiOf(const Music& music) {
    std::vector<int> tempi;
    for (const MIDIEvent& event : Render(music))
        if (event.metaType == MetaType::Tempo)
            tempi.push_back(static_cast<int>(60000000.0 / event.GetValue() + 0.5));
    return tempi;
}

} // namespace

TEST(PlayedTempo, AllStavesRestOnAFermataTogether) {
    for (const int staves : {1, 40}) {
        PlayedScore score(staves);
        score.Options().Articulations().resize(16);
        score.Options().Articulations()[kFermata] = {100, 0, 3, 0};
        score.AddSystemText(1, 0, u"q = 120");
        for (int i = 0; i < staves; ++i) {
            score.Write(i, 1, 1, "c4/4 c4/4 c4/4 c4/4!13");
            score.Write(i, 2, 1, "c4/1");
        }
        const auto events = Render(score.music);
        EXPECT_NEAR(SecondsAt(events, 768), 1.5, 0.0001);
        // At 120 a quarter takes 0.5 seconds, so three of them end at 1.5. The quarter under the
        // fermata takes 3.375 seconds, and the next bar takes its usual 2. With 40 staves the wait
        // must still happen once, not once for each stave.
        EXPECT_NEAR(SecondsAt(events, 1024), 4.875, 0.0001) << staves;
        EXPECT_NEAR(SecondsAt(events, 2048), 6.875, 0.0001);
    }
}

TEST(PlayedTempo, WhatSoundsUnderAFermataKeepsItsSpeed) {
    PlayedScore score;
    score.Options().Articulations().resize(16);
    score.Options().Articulations()[kFermata] = {100, 0, 3, 0};
    score.AddSystemText(1, 0, u"q = 120");
    score.Write(0, 1, 1, "c5/1!13*");
    Bar& next = score.Write(0, 2, 1, "g:d5/8 c5/1!13");
    // Moving the grace note to the left of its bar's start puts it where the fermata of the bar
    // before is still holding. There it must not be stretched along with the long note.
    for (Item* const item : next.Items())
        if (item->TypeId() == TypeCode::NoteRest && static_cast<NoteRest*>(item)->IsGraceNote())
            item->SetDx(-64, BarEditContext(EditContext(), 2));
    score.AddLine(0, 2, 0, kWholeNote, StyleIds::LineStaffTrill);
    const auto events = Render(score.music);
    const Notes notes = NotesOf(events);
    const auto grace =
        std::ranges::find_if(notes, [](const PlayedNote& note) { return note.key == 74; });
    ASSERT_NE(grace, notes.end());
    EXPECT_LT(SecondsAt(events, grace->end) - SecondsAt(events, grace->start), 0.1);
    // The starts of successive notes must stay close in seconds although the whole passage lasts
    // more than 9.5, so the fermatas lengthen the time without slowing the notes played in it.
    for (size_t i = 1; i < notes.size(); ++i)
        EXPECT_LT(SecondsAt(events, notes[i].start) - SecondsAt(events, notes[i - 1].start), 0.15)
            << notes[i];
    EXPECT_GT(SecondsAt(events, notes.back().end), 9.5);
}

TEST(PlayedTempo, ABarOfRestsCanHaveAFermataToo) {
    PlayedScore score(2);
    score.Options().Articulations().resize(16);
    score.Options().Articulations()[kFermata] = {100, 0, 3, 0};
    score.AddSystemText(1, 0, u"q = 120");
    score.AddBars(2);
    score.music.GetScoreBar(1).SetPauseType(2, EditContext());
    // The bar without notes lasts as long as the one with a written fermata on its last quarter in
    // the first test: 4.875 seconds instead of 2.
    EXPECT_NEAR(SecondsAt(Render(score.music), 1024), 4.875, 0.0001);
}

TEST(PlayedTempo, ALineLeadsOnFromTheMarkWhereItBegins) {
    PlayedScore score;
    score.AddBars(3);
    score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineSystemTempoRit);
    score.AddSystemText(1, 0, u"q = 120");
    // The goal is 75 percent of the mark's 120, not of the initial 100, even though the mark was
    // added to the score after the line.
    EXPECT_EQ(TempiOf(score.music).back(), 90);
    score.AddSystemText(1, 512, u"q = 60"); // another one ends it
    EXPECT_EQ(TempiOf(score.music).back(), 60);
}

TEST(PlayedTempo, WordsLeadTheTempoAndBringItBack) {
    PlayedScore score;
    score.AddBars(4);
    score.AddSystemText(1, 0, u"q = 120");
    score.AddSystemText(2, 0, u"accel.");
    score.AddSystemText(3, 512, u"a tempo");
    // The second 120 is where "accel." begins. "A tempo" goes back to the 120 from before the
    // speeding up, not to the 156 it had reached.
    EXPECT_EQ(TempiOf(score.music),
              (std::vector<int>{100, 120, 120, 124, 128, 132, 136, 140, 144, 148, 152, 156, 120}));
}

TEST(PlayedTempo, TempoOneIsThatOfTheBeginning) {
    PlayedScore score;
    score.AddBars(4);
    score.AddSystemText(1, 0, u"Adagio (q = 60)");
    score.AddSystemText(2, 0, u"Presto");
    score.AddSystemText(3, 0, u"Tempo I");
    score.AddSystemText(4, 0, u"a tempo");
    // "Tempo I" returns to the 60 of the first mark and not to Presto's 168. The "a tempo" after
    // it stays at 60.
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 60, 168, 60, 60}));
}

TEST(PlayedTempo, TheEndOfASectionLeavesTheTempoAlone) {
    PlayedScore score;
    score.AddBars(4);
    score.AddSystemText(1, 0, u"Presto");
    score.AddSystemText(2, 0, u"Dreamily");
    score.AddSystemText(3, 0, u"Adagio");
    score.AddSystemText(4, 0, u"Tempo I");
    score.music.GetScoreBar(1).SetSectionEnd(true, EditContext());
    // "Dreamily" names no tempo and adds no event, so the new section goes on at 168. "Tempo I"
    // also reaches back over the section's end to Presto.
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 168, 66, 168}));
}

TEST(PlayedTempo, ATempoMarkEndsWhatSlowedDown) {
    PlayedScore score;
    score.AddBars(2);
    score.AddSystemText(1, 0, u"rit.");
    score.AddSystemText(1, 256, u"Presto");
    // "Rit." has come down from 100 to 93 when Presto sets 168 at tick 256, and no slower step
    // follows it.
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 100, 97, 93, 168}));
}

TEST(PlayedTempo, ARepeatBeginsAsFastAsTheFirstTime) {
    PlayedScore score;
    score.AddBars(3);
    score.AddSystemText(1, 0, u"q = 120");
    score.AddSystemText(3, 0, u"rit.");
    const std::vector<MIDIEvent> events =
        Render(score.music, {{.bar = 1}, {.bar = 2}, {.bar = 3}, {.bar = 2}, {.bar = 3}});
    // Bars 2 and 3 fill ticks 1024 to 3072 the first time and 3072 to 5120 the second. Were the
    // slowed tempo at the end of bar 3 carried back into bar 2, the second passage would take
    // longer.
    const double first = SecondsAt(events, 3072) - SecondsAt(events, 1024);
    EXPECT_NEAR(SecondsAt(events, 5120) - SecondsAt(events, 3072), first, 0.0001);
}

TEST(PlayedTempo, ARepeatInABarLeavesItsTempoAlone) {
    PlayedScore score;
    score.AddBars(2);
    score.AddSystemText(1, 0, u"q = 120");
    score.AddSystemText(2, 0, u"rit.");
    const int16_t middle = 512;
    const std::vector<MIDIEvent> whole = Render(score.music, {{.bar = 1}, {.bar = 2}});
    const std::vector<MIDIEvent> split =
        Render(score.music, {{.bar = 1}, {.bar = 2, .end = middle}, {.bar = 2, .start = middle}});
    // The bar is played in two parts that follow each other without a gap. The slowing must go on
    // through the cut and not start afresh at the middle, or the end would come at another time.
    EXPECT_NEAR(SecondsAt(split, 2048), SecondsAt(whole, 2048), 0.0001);
}

TEST(PlayedTempo, ALineReachesItsTempoAtItsEnd) {
    PlayedScore score;
    score.AddBars(3);
    score.AddLine(0, 1, 512, kWholeNote, StyleIds::LineSystemTempoRit);
    const auto events = Render(score.music);
    int32_t last = 0;
    int64_t tempo = 0;
    int count = 0;
    for (const MIDIEvent& event : events) {
        if (event.metaType != MetaType::Tempo) continue;
        // A larger value means a longer quarter, so the tempo may only fall or stay during the
        // line.
        EXPECT_GE(event.GetValue(), tempo);
        tempo = event.GetValue();
        last = event.time;
        ++count;
    }
    // The line begins at 512 and lasts a whole note of 1024 ticks, so its goal falls on 1536.
    EXPECT_EQ(last, 1536);
    EXPECT_EQ(tempo, 800000); // 75 percent of 100
    EXPECT_EQ(count, 19);     // the first tempo, 17 steps and the goal
}

TEST(PlayedTempo, WhatIsNoTempoChangesNothing) {
    PlayedScore score;
    score.AddBars(1);
    score.AddSystemText(1, 0, u"q = 0");
    score.AddSystemText(1, 256, u"q = ");
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100}));
}

TEST(PlayedTempo, AMetronomeMarkCountsMoreThanTheWordBesideIt) {
    PlayedScore score;
    score.AddBars(3);
    score.AddSystemText(1, 0, u"q = 84");
    score.AddSystemText(1, 0, u"Allegro");
    score.AddSystemText(2, 0, u"Presto");
    score.AddSystemText(3, 0, u"q = 90");
    score.AddSystemText(3, 0, u"Meno mosso");
    score.AddSystemText(3, 512, u"Tempo I");
    score.AddSystemText(3, 512, u"e = e"); // tells no tempo by itself
    // The marks beside "Allegro" and "Meno mosso" win with 84 and 90, while Presto stands alone
    // and gives 168. At 512 in bar 3 both texts yield 84: "Tempo I" goes back to the first mark,
    // and "e = e" keeps what it finds.
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 84, 168, 90, 84, 84}));
}

TEST(PlayedTempo, ASongWithItsOwnTitleDoesNotGoOnWithTheSpeedBefore) {
    PlayedScore score;
    score.AddBars(3);
    score.AddSystemText(1, 0, u"Presto");
    score.music.GetSystemStave().GetBarAt(2)->AddItem(std::make_shared<SystemTextItem>(
        int16_t{0}, StyledString(u"Lullaby", score.music.GetHouseStyle().TextStyles().Find(
                                                 StyleIds::TextSystemPageAlignedTitle))));
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 168})); // a heading within the song
    // Only with a section end before it does the title start a new song, which falls back to 100.
    // A tempo word in the same bar then replaces that 100, so the last list has 120 in its place
    // and not both.
    score.music.GetScoreBar(1).SetSectionEnd(true, EditContext());
    score.music.GetSystemStave().GetBarAt(2)->AddItem(
        std::make_shared<SystemTextItem>(int16_t{0}, StyledString(u"without a style", nullptr)));
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 168, 100}));
    score.AddSystemText(2, 0, u"Allegro maestoso");
    EXPECT_EQ(TempiOf(score.music), (std::vector<int>{100, 168, 120}));
}

TEST(PlayedTempo, ARubatoHoldsBackForItsLength) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    auto word = std::make_unique<MusicKeyword>(u"rubato", MusicKeyword::Category::Rubato, true);
    // The word has an effect only because it is registered among the score's keywords. It holds
    // the tempo back from 100 to 85, and the tempo must have returned by the last event.
    score.music.GetPlaybackData().systemKeywords.push_back(std::move(word));
    score.AddSystemText(1, 0, u"q = 100");
    score.AddSystemText(1, 0, u"rubato");
    const std::vector<int> tempi = TempiOf(score.music);
    EXPECT_EQ(std::ranges::min(tempi), 85);
    EXPECT_EQ(tempi.back(), 100);
}

TEST(PlayedTempo, TiedNotesOfAMarkCountTogether) {
    for (const WChar* const mark : {u"q = h+q", u"q = h + q", u"q = h_q (slower)", u"q = h.  "}) {
        PlayedScore score;
        score.AddSystemText(1, 0, u"q = 60");
        score.AddSystemText(2, 0, mark);
        // The old quarter takes as long as a half and a quarter do now. At 60 it lasts one second,
        // which three new quarters have to share, so the tempo becomes 3 * 60 = 180. Spaces, a tie
        // sign, a dotted half and words behind the mark must not change that.
        EXPECT_EQ(TempiOf(score.music).back(), 180) << Utf8Buffer(TextRef(mark)).Chars();
    }
}
