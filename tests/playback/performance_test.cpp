// How freely scores are played.
#include "playback/played_score.h"

#include "score/housestyle/swing_pattern.h"
#include "score/signatures/time_signature.h"

#include <gtest/gtest.h>

TEST(PlayedFreely, SwingDelaysTheQuaversBetweenTheBeats) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/8 d4/8 e4/8 f4/8 g4/2");
    // Each call renders the score anew, so the same lambda gives the starts before and after the
    // option changes.
    const auto startsOf = [&] {
        std::vector<int> starts;
        for (const PlayedNote& note : NotesOf(score.music))
            starts.push_back(note.start);
        return starts;
    };
    EXPECT_EQ(startsOf(), (std::vector<int>{0, 128, 256, 384, 512}));
    const StyleId swing = GetSwingPresetId(2);
    // The option takes only an id, so the house style must hold a pattern under it. ASSERT ends
    // the test here instead of letting the comparisons below fail for want of one.
    ASSERT_NE(score.music.GetHouseStyle().SwingPatterns().Find(swing), nullptr);
    score.Options().SetSwing(swing, EditContext());
    const std::vector<int> swung = startsOf();
    EXPECT_EQ(swung[0], 0);
    EXPECT_GT(swung[1], 128);
    EXPECT_EQ(swung[2], 256);
    // The delay is counted from the beat: the fourth quaver is as late after 256 as the second is
    // after 0.
    EXPECT_EQ(swung[3] - 256, swung[1]);
    EXPECT_EQ(swung[4], 512);
}

TEST(PlayedFreely, SwingLeavesOtherNotesInPlaceWhereTheScoreWantsIt) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/16 d4/16 e4/16 f4/16 g4/4 r/2");
    score.Options().SetSwing(GetSwingPresetId(2), EditContext());
    for (const bool stay : {true, false}) {
        score.Options().SetSwingAsShorthand(stay, EditContext());
        const auto notes = NotesOf(score.music);
        // The numbers fit a quaver moved from 128 to 153.6, with the semiquavers around it
        // stretched in proportion: 64 becomes 76.8, heard at 77, and 192 falls halfway between
        // 153.6 and 256, at 204.8. With the shorthand on, only the position at 128 moves.
        EXPECT_EQ(notes[1].start, stay ? 64 : 77);
        EXPECT_EQ(notes[2].start, 154);
        EXPECT_EQ(notes[3].start, stay ? 192 : 205);
    }
}

TEST(PlayedFreely, AWordSwingsWhatFitsItInEveryRepeat) {
    PlayedScore score;
    score.AddSystemText(1, 0, u"Medium swing");
    score.Write(0, 1, 1, "c4/8 d4/8 r/4 r/2");
    score.Write(0, 2, 1, "e4/8 f4/8 r/4 r/2");
    // Three quavers do not fit the pattern, so bar 2 is to be played straight although the word
    // still holds. The bar keeps its 1024 ticks, which is why the repeat below starts at 2048.
    score.music.GetSystemStave().GetBarAt(2)->AddItem(std::make_shared<TimeSignature>(3, 8));
    const auto notes = NotesOf(Render(score.music, {{.bar = 1}, {.bar = 2}, {.bar = 1}}));
    ASSERT_EQ(notes.size(), 6U);
    EXPECT_EQ(notes[1].start, 154);
    EXPECT_EQ(notes[3].start, 1024 + 128);
    EXPECT_EQ(notes[5].start, 2048 + 154);
}

TEST(PlayedFreely, AWordSwingsWhatFollowsItUntilThePassageIsRepeated) {
    PlayedScore score;
    for (const int bar : {1, 2})
        score.Write(0, bar, 1, "c4/8 d4/8 r/4 c4/8 d4/8 r/4");
    score.AddSystemText(2, 512, u"Swing");
    std::vector<int> starts;
    for (const auto& note : NotesOf(Render(score.music, {{.bar = 1}, {.bar = 2}, {.bar = 1}})))
        if (note.key == 62) starts.push_back(note.start % 1024);
    // Two values for each bar played. Only the one after the word moves, from 640 to 512 + 154 =
    // 666; going back to bar 1 leaves the word behind, so 640 returns.
    EXPECT_EQ(starts, (std::vector<int>{128, 640, 128, 666, 128, 640}));
}

TEST(PlayedFreely, ABeatThatComesEarlyIsNoLongerThanItIsWritten) {
    constexpr int kEarlySecondBeat = 9;
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 d4/4 e4/4");
    score.music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(3, 4));
    score.Options().SetSwing(GetSwingPresetId(kEarlySecondBeat), EditContext());
    const PlayedNote second = NotesOf(score.music).at(1);
    EXPECT_EQ(second.start, 230);
    // The beat starts 26 ticks before 256 and ends at 486. It keeps its written length and is not
    // held on until 512.
    EXPECT_EQ(second.end, 230 + 256);
}

TEST(PlayedFreely, TheNextSongSwingsOnlyWhenItSaysSo) {
    PlayedScore score;
    score.AddSystemText(1, 0, u"Medium swing");
    for (const int bar : {1, 2})
        score.Write(0, bar, 1, "c4/8 d4/8 r/4 r/2");
    // Two notes a bar, so index 3 is the offbeat quaver of bar 2.
    const auto startOfFourthNote = [&] { return NotesOf(Render(score.music))[3].start; };
    score.AddSystemText(2, 0, u"Slower");
    EXPECT_EQ(startOfFourthNote(), 1024 + 154);
    // The end of a section alone does not end the swing. BeginSong would set this and the title
    // together, so they are added separately here to look at the state in between.
    score.music.GetScoreBar(1).SetSectionEnd(true, EditContext());
    EXPECT_EQ(startOfFourthNote(), 1024 + 154);
    score.music.GetSystemStave().GetBarAt(2)->AddItem(std::make_shared<SystemTextItem>(
        int16_t{0}, StyledString(u"Lullaby", score.music.GetHouseStyle().TextStyles().Find(
                                                 StyleIds::TextSystemPageAlignedTitle))));
    EXPECT_EQ(startOfFourthNote(), 1024 + 128);
    score.AddSystemText(2, 0, u"Medium swing");
    EXPECT_EQ(startOfFourthNote(), 1024 + 154);
}

TEST(PlayedFreely, MelodiesGrowAsTheyRise) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/4 g5/4 d6/4 c5/4");
    EXPECT_EQ(VelocitiesOf(score.music), (std::vector<int>{76, 76, 76, 76}));
    score.Options().SetEspressivo(2, EditContext());
    const std::vector<int> shaped = VelocitiesOf(score.music);
    EXPECT_LT(shaped[0], shaped[1]);
    EXPECT_LT(shaped[1], shaped[2]);
    EXPECT_GT(shaped[2], shaped[3]);

    // Chance has no part in it: a score sounds the same every time.
    score.Options().SetRandomVolumes(true, EditContext());
    // Two statements are needed: the volumes differ from the shaped ones, and two renderings of
    // the same score still agree.
    EXPECT_NE(VelocitiesOf(score.music), shaped);
    EXPECT_EQ(VelocitiesOf(score.music), VelocitiesOf(score.music));
}

TEST(PlayedFreely, ARecordedKeyCanComeUpBeforeTheLastOfTiedNotes) {
    PlayedScore score;
    Bar& bar = score.Write(0, 1, 1, "c4/4~ c4/4~ c4/4 r/4");
    int piece = 0;
    for (const int length : {256, 200, 0}) {
        // The three tied notes are the first three items of the bar, so the counter walks along
        // the tie.
        Note& note = static_cast<NoteRest&>(*bar.Items().At(piece++)).BuildNotes()[0];
        note.SetLiveDuration(length);
        note.SetLiveFlag(Note::UseLiveDuration, true);
    }
    // One key press for the whole tie, ending at 256 + 200 + 0 = 456 instead of the written 768.
    EXPECT_EQ(NotesOf(score.music), (std::vector<PlayedNote>{{0, 456, 60, 76}}));
}

TEST(PlayedFreely, RecordedNotesSoundAsTheyWerePlayed) {
    PlayedScore score;
    Bar& bar = score.Write(0, 1, 1, "c4/4 d4/4 r/2");
    Note& note = static_cast<NoteRest&>(*bar.Items().At(1)).BuildNotes()[0];
    note.SetLiveVelocity(33);
    note.SetLiveStart(-20);
    note.SetLiveDuration(100);
    for (const Note::LiveFlag flag :
         {Note::UseLiveVelocity, Note::UseLiveStart, Note::UseLiveDuration})
        note.SetLiveFlag(flag, true);
    // The second note is written at 256: it starts at 256 - 20 = 236 and ends 100 ticks later, at
    // 336. The first has no recorded values and stays as written.
    const std::vector<PlayedNote> recorded{{0, 256, 60, 76}, {236, 336, 62, 33}};
    EXPECT_EQ(NotesOf(score.music), recorded);
    score.Options().SetLiveMode(false, EditContext());
    EXPECT_EQ(NotesOf(score.music),
              (std::vector<PlayedNote>{{0, 256, 60, 76}, {256, 512, 62, 76}}));

    // Signs change nothing of it.
    score.Options().SetLiveMode(true, EditContext());
    constexpr uint16_t staccatoAndAccent = 1 << 1 | 1 << 5;
    auto& chord = static_cast<NoteRest&>(*bar.Items().At(1));
    chord.SetArtic(staccatoAndAccent, BarEditContext(EditContext(), 1));
    score.AddLine(0, 1, 256, 512, StyleIds::LineStaffHairpinCrescendo);
    score.AddLine(0, 1, 0, 256, StyleIds::LineStaffSlurUp);
    // Only the recorded note is compared, since the slur lies over the first one, which has
    // nothing recorded to hold it.
    EXPECT_EQ(NotesOf(score.music).back(), recorded.back());
}
