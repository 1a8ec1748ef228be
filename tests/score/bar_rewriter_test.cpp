/*
 * Checks what becomes of music when a new time signature moves its barlines. A test enters notes
 * and signs, calls ChangeTime for the bar where the new time starts, and then reads the rewritten
 * bars as text, compares their lengths or looks for a sign at its new place. Later tests build
 * bars of chosen lengths, so that upbeats, repeats and ends of sections can be tried. Bars count
 * from 1 and staves from 0, and positions start again with a bar, 256 to a crotchet.
 */
#include "score/clipboard/bar_rewriter.h"

#include "score/bars/bar_rest.h"
#include "score/clipboard_fixture.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/playback/music_keyword.h"
#include "score/playback/playback_data.h"
#include "score/playback/repeat_instruction.h"
#include "score/signatures/clef.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using BarRewriterTest = ClipboardTest;

TEST_F(BarRewriterTest, RewrittenBarsKeepTheSignsForWhatFollowsAtTheirEnd) {
    const EditContext edit;
    Enter(0, 1, MakeChord(0, {42}, 1024));
    ItemPlacer placer(music, edit);
    // This signature ends the stretch to be rewritten, so bar 1 alone becomes two bars of three.
    // The clef for the music after them has to come at the end of the second.
    placer.Add(music.GetSystemStave(), 2, std::make_shared<TimeSignature>(4, 4));
    placer.Add(music.GetStaveAt(0), 2, std::make_shared<Clef>());
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4),
                           edit)); // four beats in two bars of three
    EXPECT_TRUE(BarOf(0, 2).FindItem(TypeCode::Clef, kBarEnd, kBarEnd)) << Text(0, 2);
}

TEST_F(BarRewriterTest, NotesThatABarlineHadCutAreOneInTheirNewBar) {
    const auto cut = MakeChord(768, {35}, 256);
    cut->BuildNotes()[0].SetTied(true);
    Enter(0, 1, cut);
    Enter(0, 2, MakeChord(0, {35}, 256));
    const ScopedEdit edit(music, u"Time");
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), edit));
    // The new bar 2 starts at the old 768, so the last beat of bar 1 and the first of bar 2 both
    // fall into it. Tied as they are, they become one minim.
    EXPECT_EQ(Text(0, 2).substr(0, 6), "0 h C4");
}

TEST_F(BarRewriterTest, MusicIsAsItWasWhenItsTimeComesBack) {
    const EditContext edit;
    for (const int bar : {1, 2, 3})
        Enter(0, bar, MakeChord(0, {int16_t(33 + 2 * bar)}, 1024));
    constexpr uint16_t pause = 0x1000;
    BarOf(0, 2).FindNoteRestAt(0, 1)->SetArtic(pause, BarOf(0, 2).Context(edit));
    // In 6/8 the second bar starts 768 into the music: the C4 has 256 left, and the E4 is split at
    // 384 for the beat. Going back to 4/4 has to join the pieces again and keep the articulation.
    for (const int beats : {6, 4}) {
        const auto time = std::make_shared<TimeSignature>(beats, beats == 6 ? 8 : 4);
        ASSERT_TRUE(ChangeTime(music, 1, time, edit));
        EXPECT_EQ(Text(0, 2), beats == 6 ? "0 q C4  256 e E4~  384 q. E4~" : "0 w E4");
    }
    EXPECT_EQ(Text(0, 1), "0 w C4");
    EXPECT_EQ(Text(0, 3), "0 w G4");
    EXPECT_EQ(BarOf(0, 2).FindNoteRestAt(0, 1)->Artic(), pause);
}

TEST_F(BarRewriterTest, ATremoloGoesOnBehindANewBarline) {
    const EditContext edit;
    for (const int16_t length : {512, 256}) {
        const int bar = length == 512 ? 1 : 2;
        Enter(0, bar, MakeChord(0, {42}, length));
        Enter(0, bar, MakeChord(length, {44}, length));
        BarOf(0, bar).FindNoteRestAt(0, 1)->SetDoubleTremolos(3, BarOf(0, bar).Context(edit));
    }
    // The pair of minims lasts 1024 and is cut at 768. The two notes alternate, so either part is
    // shared between them again: 768 gives 384 + 384, and the 256 in the next bar give 128 + 128.
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), edit));
    EXPECT_EQ(Text(0, 1), "0 q. C5  384 q. E5");
    EXPECT_EQ(Text(0, 2), "0 e C5  128 e E5  256 q C5  512 q E5");
    EXPECT_EQ(3, BarOf(0, 1).FindNoteRestAt(0, 1)->DoubleTremolos());
    EXPECT_EQ(3, BarOf(0, 2).FindNoteRestAt(0, 1)->DoubleTremolos());
    EXPECT_EQ(3, BarOf(0, 2).FindNoteRestAt(256, 1)->DoubleTremolos());
}

TEST_F(BarRewriterTest, EmptyBarsKeepABarRestThatWasTypedAsRests) {
    const EditContext edit;
    Enter(0, 1, MakeChord(0, {}, 1024));
    Enter(0, 2, MakeChord(0, {}, 512));
    Enter(0, 3, MakeChord(768, {42}, 256));
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), edit));
    // Eleven beats of silence come before the note. Nine fill three bars, which get bar rests
    // although rests were typed, and two are left in bar 4.
    for (const int bar : {1, 2, 3})
        EXPECT_EQ(Text(0, bar), "0 BarRest") << bar;
    EXPECT_EQ(Text(0, 4), "0 h r  512 q C5");
}

TEST_F(BarRewriterTest, BarsThatBecomeOneHaveOneTimeOfAStave) {
    const EditContext edit;
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    for (const int bar : {1, 2}) {
        Enter(0, bar, MakeChord(0, {42}, 1024));
        // The leading colons are needed because Text alone means the function that writes out a
        // bar here.
        BarOf(0, bar).AddItem(std::make_shared<::Text>(kBarStart, StyledString(u"3", style)));
    }
    // A bar of 4/2 lasts 2048 and takes in both bars, so their two texts would stand in one bar.
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(4, 2), edit));
    EXPECT_EQ(std::ranges::count(BarOf(0, 1).Items(), TypeCode::Text, &Item::TypeId), 1);
}

TEST_F(BarRewriterTest, OfTwoBarlinesThatMeetWithinABarTheRepeatStays) {
    SystemStave& system = music.GetSystemStave();
    Enter(0, 1, MakeChord(0, {42}, 1024));
    system.GetBarAt(1)->AddItem(std::make_shared<SpecialBarline>(BarlineType::Double));
    system.GetBarAt(2)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    const ScopedEdit edit(music, u"Time");
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), edit));
    // The end of the old bar 1 lies at 1024 - 768 = 256 in the new bar 2. Both barlines meet
    // there, and losing the repeat would change what is played.
    const Item* const left = system.GetBarAt(2)->FindItem(TypeCode::SpecialBarline, 256, 256);
    ASSERT_TRUE(left);
    EXPECT_EQ(static_cast<const SpecialBarline*>(left)->GetBarlineType(), BarlineType::StartRepeat);
}

TEST_F(BarRewriterTest, NoTieLeadsIntoTheRestsBeforeTheNextTime) {
    const EditContext edit;
    const auto held = MakeChord(0, {42}, 1024);
    held->BuildNotes()[0].SetTied(true);
    Enter(0, 1, held);
    Enter(0, 2, MakeChord(0, {42}, 1024));
    ItemPlacer placer(music, edit);
    placer.Add(music.GetSystemStave(), 2, std::make_shared<TimeSignature>(4, 4));
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), edit));
    EXPECT_EQ(Text(0, 1), "0 h. C5~");
    // Bar 2 had its own signature, so bar 1 alone is rewritten and rests fill its second new bar.
    // They part the held note from the music it was tied to, so that tie is dropped.
    EXPECT_EQ(Text(0, 2), "0 q C5  256 q r  512 q r");
}

TEST_F(BarRewriterTest, SongsByOneComposerKeepHisName) {
    const EditContext edit;
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedComposer);
    for (const int bar : {1, 3}) {
        Enter(0, bar, MakeChord(0, {42}, 1024));
        music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<SystemTextItem>(0, StyledString(u"Trad.", style)));
    }
    ASSERT_TRUE(ChangeTime(music, 3, std::make_shared<TimeSignature>(3, 4), edit));
    EXPECT_TRUE(
        music.GetSystemStave().GetBarAt(3)->FindItem(TypeCode::SystemTextItem, kBarStart, kBarEnd));
}

// Music of one stave, as it stands in bars of the lengths that are given in crotchets.
class NewTimeTest : public BarRewriterTest {
protected:
    void MakeBars(const std::vector<int>& beats) {
        music.GetSelectionList().Clear(edit);
        music.DeleteBars(1, music.GetNumBars(), edit);
        for (const int count : beats)
            music.AddBars(music.GetNumBarEntries(), 1, count * kQuarterNote, edit);
    }
    // Crotchets, each a step above the one before.
    void Fill(int bar) {
        for (int16_t at = 0; at < music.GetBarLength(bar); at += kQuarterNote)
            Enter(0, bar, MakeChord(at, {35 + step_++ % 7}, kQuarterNote));
    }
    void AddBarline(int bar, BarlineType type) {
        music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<SpecialBarline>(type));
    }
    bool Change(int top, int bottom = 4) {
        return ChangeTime(music, 1, std::make_shared<TimeSignature>(top, bottom), edit);
    }
    std::vector<int> GetBeats() const {
        std::vector<int> beats;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            beats.push_back(music.GetBarLength(bar) / kQuarterNote);
        return beats;
    }

    const EditContext edit;

private:
    // Goes on from bar to bar and is not reset by MakeBars. Seven steps from C4 come round again,
    // and neighbours differ, so two crotchets cannot pass for one longer note.
    int step_ = 0;
};

TEST_F(NewTimeTest, SilenceKeepsItsBeats) {
    MakeBars({4, 4, 4});
    Fill(1);
    Fill(3);
    ASSERT_TRUE(Change(3));
    EXPECT_EQ(GetBeats(), (std::vector{3, 3, 3, 3}));
    // The third bar of the old music must not move closer: of its four silent beats before, two
    // end bar 2 and two begin bar 3.
    EXPECT_EQ(Text(0, 2), "0 q F4  256 q r  512 q r");
    EXPECT_EQ(Text(0, 3), "0 h r  512 q G4");
}

TEST_F(NewTimeTest, SilentUpbeatsAreNoBarsToCount) {
    MakeBars({4, 1, 4});
    Fill(1);
    Fill(3);
    ASSERT_TRUE(Change(2));
    EXPECT_EQ(GetBeats(), (std::vector{2, 2, 1, 2, 2}));
    EXPECT_EQ(Text(0, 3), "0 q r");
}

TEST_F(NewTimeTest, ShortBarsStayApart) {
    struct Case {
        std::vector<int> before;
        int repeat; // the bar that it ends
        int top;
        // In the second row the 4 + 4 + 3 beats before the repeat give five bars of 2 and one of
        // 1; the upbeat after it stays, and 4 + 3 are divided likewise. In the last two rows 8
        // beats in threes leave 2: the repeat keeps that bar short, without it a beat is filled
        // in.
        std::vector<int> after;
    } const cases[] = {
        {{1, 4, 4, 3, 1, 4, 3}, 4, 4, {1, 4, 4, 3, 1, 4, 3}}, // C
        {{1, 4, 4, 3, 1, 4, 3}, 4, 2, {1, 2, 2, 2, 2, 2, 1, 1, 2, 2, 2, 1}},
        {{1, 4, 4, 3, 1, 4, 3}, 4, 3, {1, 3, 3, 3, 2, 1, 3, 3, 1}},
        {{3, 4, 4}, 0, 2, {1, 2, 2, 2, 2, 2}}, // the upbeat's own upbeat
        {{4, 4}, 2, 3, {3, 3, 2}},             // nothing is put in before it goes back
        {{4, 4}, 0, 3, {3, 3, 3}},
    };
    for (const Case& each : cases) {
        MakeBars(each.before);
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            Fill(bar);
        if (each.repeat > 0) AddBarline(each.repeat, BarlineType::EndRepeat);
        ASSERT_TRUE(Change(each.top));
        EXPECT_EQ(GetBeats(), each.after) << each.before.size() << " bars in " << each.top;
    }
}

TEST_F(NewTimeTest, MovementsBeginWithABar) {
    for (const bool hasBarline : {true, false}) {
        MakeBars({2, 2, 2, 2, 2});
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            Fill(bar);
        if (hasBarline)
            AddBarline(3, BarlineType::Final);
        else
            music.GetScoreBar(3).SetSectionEnd(true, edit);
        ASSERT_TRUE(Change(4));
        // The movement up to bar 3 has six beats, 4 + 2, and its last bar takes nothing from the
        // next movement. A section end that was set on bar 3 moves to the new bar 2.
        EXPECT_EQ(GetBeats(), (std::vector{4, 2, 4}));
        EXPECT_EQ(music.GetScoreBar(2).IsSectionEnd(kFullScore), !hasBarline);
    }
}

TEST_F(NewTimeTest, HeldNotesStayApartAtARepeat) {
    for (const bool repeats : {true, false}) {
        MakeBars({2, 2});
        const auto held = MakeChord(256, {42}, 256);
        held->BuildNotes()[0].SetTied(true);
        Enter(0, 1, held);
        Enter(0, 2, MakeChord(0, {42}, 256));
        if (repeats) AddBarline(1, BarlineType::EndRepeat);
        ASSERT_TRUE(Change(4));
        // Without the repeat the tied crotchets become one minim. With it they stay two notes, as
        // the music can go back between them.
        EXPECT_EQ(Text(0, 1),
                  repeats ? "0 q r  256 q C5~  512 q C5  768 q r" : "0 q r  256 h C5  768 q r");
    }
}

TEST_F(NewTimeTest, JumpsKeepTheirPlaceInTheMusic) {
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRepeat);
    auto fine = std::make_unique<MusicKeyword>(u"Fine", MusicKeyword::Category::RepeatBehaviour);
    fine->repeatBehaviour = static_cast<uint8_t>(RepeatBehaviour::Fine);
    music.GetPlaybackData().systemKeywords.push_back(std::move(fine));
    MakeBars({4, 4});
    Fill(1);
    Fill(2);
    music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SystemTextItem>(kBarEnd, StyledString(u"Fine", style)));
    const auto find = [&](int bar, int16_t position) {
        return static_cast<const SystemTextItem*>(music.GetSystemStave().GetBarAt(bar)->FindItem(
            TypeCode::SystemTextItem, position, position));
    };
    ASSERT_TRUE(Change(3));
    // The old end of bar 1 is now 1024 - 768 = 256 in bar 2, so the text must let go of the bar
    // end. Back in 4/4 it is bound to the end of bar 1 again.
    ASSERT_TRUE(find(2, 256));
    EXPECT_FALSE(find(2, 256)->BindsToBarEnd()) << "two beats more would be played";
    ASSERT_TRUE(Change(4));
    EXPECT_TRUE(find(1, kBarEnd));
}

TEST_F(NewTimeTest, ABarEndsWhereASignLeadsToTheCoda) {
    Symbol& toCoda = music.GetHouseStyle().Symbols().At(0);
    toCoda.SetName(u"to coda");
    MakeBars({4, 4, 4});
    for (const int bar : {1, 2, 3})
        Fill(bar);
    music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SystemSymbolItem>(&toCoda, kBarEnd));
    ASSERT_TRUE(Change(3));
    // The sign ends a bar after four beats, which gives 3 + 1. The other eight start afresh and
    // are filled up to nine.
    EXPECT_EQ(GetBeats(), (std::vector{3, 1, 3, 3, 3}));
    EXPECT_TRUE(
        music.GetSystemStave().GetBarAt(2)->FindItem(TypeCode::SystemSymbolItem, kBarEnd, kBarEnd));
}

TEST_F(NewTimeTest, RepeatedBarsAreWrittenOut) {
    MakeBars({4, 4});
    Fill(1);
    Item& rest = *BarOf(0, 2).FindItem(TypeCode::BarRest, kBarStart, kBarEnd);
    // Bar 2 now repeats bar 1 by a sign and has no notes of its own. In bars of half the length
    // that sign would repeat the wrong music, so the notes are copied into bars 3 and 4.
    static_cast<BarRest&>(rest).SetSymbol(BarRest::FindRepeatSymbol(1), BarOf(0, 2).Context(edit));
    ASSERT_TRUE(Change(2));
    EXPECT_EQ(Text(0, 3), Text(0, 1));
    EXPECT_EQ(Text(0, 4), Text(0, 2));
}

TEST_F(NewTimeTest, NothingChangesWhenATupletIsInTheWay) {
    MakeBars({4, 4, 4});
    // Three crotchets in the time of two last from 256 to 768, across the new barline at 512. The
    // change is refused as a whole, so lengths, notes and meter stay.
    BarEditor(BarOf(0, 1), music.GetMeter(1), edit)
        .PlaceTuplet(std::make_shared<Tuplet>(256, 1, 3, 2, kQuarterNote));
    const std::string before = Text(0, 1);
    EXPECT_FALSE(Change(2));
    EXPECT_EQ(GetBeats(), (std::vector{4, 4, 4}));
    EXPECT_EQ(before, Text(0, 1));
    EXPECT_EQ(music.GetMeter(1).Top(), 4);
}

TEST_F(NewTimeTest, ATupletBesideARepeatedBarIsInTheWay) {
    MakeBars({4, 4});
    Fill(1);
    Item& rest = *BarOf(0, 2).FindItem(TypeCode::BarRest, kBarStart, kBarEnd);
    static_cast<BarRest&>(rest).SetSymbol(BarRest::FindRepeatSymbol(1), BarOf(0, 2).Context(edit));
    Enter(0, 2, MakeChord(0, {28}, 1024, 2));
    BarEditor(BarOf(0, 2), music.GetMeter(2), edit)
        .PlaceTuplet(std::make_shared<Tuplet>(256, 2, 3, 2, kQuarterNote));
    // The tuplet of voice 2 crosses 512 while voice 1 holds the repeat sign. The refusal has to
    // leave the sign in place, not notes written out for it.
    const std::string before = Text(0, 2);
    EXPECT_FALSE(Change(2));
    EXPECT_EQ(before, Text(0, 2));
}

TEST_F(NewTimeTest, AVoiceThatEndedLeavesNoRests) {
    MakeBars({4, 4});
    Fill(1);
    Fill(2);
    Enter(0, 1, MakeChord(0, {28}, 512, 2));
    ASSERT_TRUE(Change(3));
    // Voice 2 ends at 512, so the new bar 2, which begins at 768, gets no rests for it.
    EXPECT_FALSE(BarOf(0, 2).FindNoteRestItem(0, 2)) << Text(0, 2);
}

} // namespace
