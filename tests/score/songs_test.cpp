/*
 * Checks that several songs in one score keep their beginnings, titles, tempos and bar numbers
 * while bars are inserted, removed, copied and pasted, and that notes, lines and signatures stop
 * at the end of their song. The fixture joins three songs with AppendScore; the tests then edit
 * the score and compare it with short texts. Heads tells where songs begin and what stands there,
 * and Numbers lists the bar numbers in a row. Edits within a test build on each other, so bar
 * indices refer to the score as the previous step left it.
 */
#include "score/bars/songs.h"

#include "score/bars/bar_editor.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/uncounted_bars.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/paster.h"
#include "score/edits/item_placer.h"
#include "score/edits/new_line.h"
#include "score/edits/note_entry.h"
#include "score/edits/pick_up_bar.h"
#include "score/edits/score_append.h"
#include "score/edits/song_edits.h"
#include "score/edits/whole_bars.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/text/tempo_text.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

namespace {

// Three songs of four bars, appended to each other, each with a title and a tempo.
class SongsTest : public testing::Test {
protected:
    SongsTest() {
        BuildSong(music, u"Alpha");
        for (const WChar* const title : {u"Beta", u"Gamma"}) {
            Music other;
            BuildSong(other, title);
            // A constructor cannot use the ASSERT macros, since these return from the function, so
            // a failure is just recorded here.
            EXPECT_TRUE(AppendScore(music, other, edit));
        }
    }
    static void BuildSong(Music& song, const WChar* title) {
        BuildEmptyScore(song, 2, 4);
        SystemStave& system = song.GetSystemStave();
        const auto& styles = song.GetHouseStyle().TextStyles();
        // Bar 0 comes before the first counted bar. The bar number there is what the untitled
        // study below has too, and there it is enough to make an appended score a song.
        system.GetBarAt(0)->AddItem(std::make_shared<BarNumber>(0));
        system.GetBarAt(1)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(title, styles.Find(StyleIds::TextSystemPageAlignedTitle))));
        system.GetBarAt(1)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(u"Vivace", styles.Find(StyleIds::TextSystemTempo))));
        // Just the upper stave gets notes, one whole note A4 in each bar; the lower one stays
        // empty.
        for (int bar = 1; bar <= 4; ++bar)
            BarEditor(*song.GetStaveAt(0).GetBarAt(bar), song.GetMeter(bar), EditContext())
                .InsertNoteRest(MakeChord(0, {40}, kWholeNote));
    }
    Bar& System(int bar) { return *music.GetSystemStave().GetBarAt(bar); }

    // "1 Alpha Vivace 5 Beta Vivace": where songs begin, and with what.
    std::string Heads() {
        std::string heads;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
            // The set sorts the texts and drops repeated ones, so the result does not depend on
            // the order of items in the bar.
            std::set<std::string> texts;
            for (const Item* const item : System(bar).Items())
                if (const auto* const text = As<SystemTextItem>(item))
                    texts.insert(
                        Utf8Buffer(TextRef(text->GetStyledString().GetPlainText(PartSelection())))
                            .Chars());
            if (texts.empty() && !BeginsSong(music, bar)) continue;
            // A question mark shows texts in a bar where no song begins, as in "10? Vivace". Bar 1
            // is exempt, as the score begins there in any case.
            heads += (heads.empty() ? "" : " ") + std::to_string(bar) +
                     (bar == 1 || BeginsSong(music, bar) ? "" : "?");
            for (const std::string& text : texts)
                heads += " " + text;
        }
        return heads;
    }
    // The numbers follow each other without a gap, so they can be told apart as long as they stay
    // below 10.
    std::string Numbers() {
        std::string numbers;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            numbers += std::to_string(music.GetSystemStave().GetBarNumber(bar));
        return numbers;
    }
    // Reads the lower stave, while the tests put their key signatures into the upper one, so it
    // also shows that a key reaches the other stave.
    int Sharps(int bar) {
        return music.GetStaveAt(1).GetPartStateAtBar(PartSelection(), bar, 0).GetDisplaySharps();
    }
    CopiedMusic Copy(int first, int last) {
        // The range starts at stave -1 to take in the system stave, where titles and tempos live.
        // The selection is cleared afterwards so that it cannot affect later edits.
        music.GetSelectionList().SelectRange(SelectionRange(-1, first, kBarStart, 1, last, kBarEnd),
                                             edit);
        CopiedMusic copied;
        EXPECT_TRUE(CopySelection(music, PartSelection(), copied));
        music.GetSelectionList().Clear(edit);
        return copied;
    }

    const EditContext edit;
    Music music;
};

TEST_F(SongsTest, EachHasItsHeadWhereBarsComeAndGo) {
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 9 Gamma Vivace");
    EXPECT_EQ(Numbers(), "123412341234");
    // Bar 5 is the first of Beta, so its head has to pass to the bar that takes its place.
    RemoveWholeBars(music, 5, 1, edit);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 8 Gamma Vivace");
    EXPECT_EQ(Numbers(), "12341231234");
    InsertWholeBars(music, 5, 2, kWholeNote, edit);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 10 Gamma Vivace");
    EXPECT_EQ(Numbers(), "1234123451234");
    Item& time = *ItemPlacer(music, edit)
                      .Add(music.GetSystemStave(), 5, std::make_shared<TimeSignature>(4, 4));
    // An upbeat that opens a song has the number 0, and the bars after it still count from 1.
    InsertPickUpBar(music, 5, time, kQuarterNote, edit);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 11 Gamma Vivace");
    EXPECT_EQ(Numbers(), "12340123451234");
    // Now the upbeat is the second bar of Beta and repeats the number before it, so the song reads
    // 1 1 2 3 4 5 6. These seven bars are what the next step removes.
    InsertWholeBars(music, 5, 1, kWholeNote, edit); // the upbeat is one within the song now
    EXPECT_EQ(Numbers(), "123411234561234");
    RemoveWholeBars(music, 5, 7, edit);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Gamma Vivace");
    EXPECT_EQ(Numbers(), "12341234");
}

TEST_F(SongsTest, OneWithoutTitlesIsASongAlike) {
    Music study;
    BuildEmptyScore(study, 2, 4);
    study.GetSystemStave().GetBarAt(0)->AddItem(std::make_shared<BarNumber>(0));
    ASSERT_TRUE(AppendScore(music, study, edit));
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 9 Gamma Vivace 13");
    // Bar 12 is the last of Gamma. The two new bars belong to it, numbered 5 and 6, and do not
    // become the start of the study behind them.
    EXPECT_TRUE(LengthenSong(music, 12, 2, edit));
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 9 Gamma Vivace 15");
    EXPECT_EQ(Numbers(), "123412341234561234");
    RemoveWholeBars(music, 15, 1, edit);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 9 Gamma Vivace 15");
    // Bar 14 is Gamma's last now, so the study moves up by one but keeps its three bars.
    RemoveWholeBars(music, 14, 1, edit);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 5 Beta Vivace 9 Gamma Vivace 14");
    EXPECT_EQ(Numbers(), "1234123412345123");
}

TEST_F(SongsTest, CopiedSongsBeginUnderTheirOwnTitles) {
    const CopiedMusic beta = Copy(5, 8);
    EXPECT_TRUE(Paster(music, edit).Paste(beta, {.bar = 1}).isPasted);
    EXPECT_EQ(Heads(), "1 Beta Vivace 5 Alpha Vivace 9 Beta Vivace 13 Gamma Vivace");
    EXPECT_EQ(Numbers(), "1234123412341234");
    // Just the first bar of Beta, with its head. Pasted before itself it becomes the beginning,
    // and the old first bar keeps its tempo but neither the title nor the start of the song.
    const CopiedMusic firstBar = Copy(9, 9);
    EXPECT_TRUE(Paster(music, edit).Paste(firstBar, {.bar = 9}).isPasted);
    EXPECT_EQ(Heads(), "1 Beta Vivace 5 Alpha Vivace 9 Beta Vivace 10? Vivace 14 Gamma Vivace");
}

TEST_F(SongsTest, PastedMusicLeavesTheNextSongAlone) {
    // Stave 0 alone, without the system stave, so no titles come along and the notes go into bars
    // that exist.
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd), edit);
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
    music.GetSelectionList().Clear(edit);
    const std::string next = BarText(*music.GetStaveAt(0).GetBarAt(5));
    // Two bars pasted into the last bar of Alpha need one more, which is added before Beta. The
    // paste at bar 2 has room within the song, and so the score stays at 13 bars.
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 4}).isPasted);
    EXPECT_EQ(Heads(), "1 Alpha Vivace 6 Beta Vivace 10 Gamma Vivace");
    EXPECT_EQ(BarText(*music.GetStaveAt(0).GetBarAt(6)), next);
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 2}).isPasted);
    EXPECT_EQ(music.GetNumBars(), 13);
}

TEST_F(SongsTest, ALongNoteEndsWithItsSong) {
    const auto textOf = [&](int bar) { return BarText(*music.GetStaveAt(0).GetBarAt(bar)); };
    const std::string next = textOf(5);
    NoteEntry entry(music, music.GetStaveAt(0), edit, NoteEntry::Spelling::AsGiven);
    // The whole note starts 768 into the bar, and just a quarter of it fits. The A4 that was there
    // is shortened to a dotted half.
    entry.InsertNoteRest(*MakeChord(0, {42}, kWholeNote), music.GetBarStartPosition(4) + 768);
    EXPECT_EQ(textOf(4), "0 h. A4  768 q C5");
    EXPECT_EQ(textOf(5), next);
    // Adding to a chord has to respect the same limit, although a whole note is asked for again.
    entry.AddNote(Note(44, NaturalPitch(44)), 1, music.GetBarStartPosition(4) + 768, kWholeNote);
    EXPECT_EQ(textOf(4), "0 h. A4  768 q C5 E5");
    EXPECT_EQ(textOf(5), next);
}

TEST_F(SongsTest, CopiedUpbeatsAreNotCounted) {
    // The second index counts the bar that the first round has added. Alpha then has upbeats at
    // bars 3 and 5, each with the number of the bar before.
    for (const int upbeat : {3, 5}) {
        ASSERT_TRUE(music.AddBars(upbeat, 1, kQuarterNote, edit));
        LeaveUncounted(music, upbeat, edit);
    }
    EXPECT_EQ(Numbers(), "12233412341234");
    const CopiedMusic phrase = Copy(3, 5);
    EXPECT_TRUE(Paster(music, edit).Paste(phrase, {.bar = 2}).isPasted);
    // The three copied bars are inserted before bar 2, so Alpha has nine bars, four of them
    // uncounted, and ends with 5.
    EXPECT_EQ(Numbers(), "11223344512341234");
}

TEST_F(SongsTest, APastedLineEndsWithItsSong) {
    Stave& stave = music.GetStaveAt(0);
    LineStyle* const style =
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    Item& line = *ItemPlacer(music, edit)
                      .Add(stave, 1, MakeLine(*style, {0, kAllVoices, 3 * kWholeNote, {}, {}}));
    music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(1), line, 0, edit);
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
    // Bar 4 is the last of Alpha, so one of the line's three bars is left. From bar 10 Gamma still
    // has 10, 11 and 12, and the line keeps its full length.
    for (const auto& [bar, length] : {std::pair{4, 1}, {10, 3}}) {
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = bar}).isPasted);
        const Item* const copy = stave.GetBarAt(bar)->FindItem(TypeCode::OctavaLine, 0, 0);
        ASSERT_TRUE(copy);
        EXPECT_EQ(static_cast<const Line*>(copy)->GetDuration(), length * kWholeNote);
    }
}

TEST_F(SongsTest, SignsOfOneChangeNothingOfTheNext) {
    ItemPlacer placer(music, edit);
    placer.Add(music.GetStaveAt(0), 3, std::make_shared<KeySignature>(2));
    // The key signature stands in bar 3 and holds up to the end of Alpha; Beta begins again
    // without sharps.
    EXPECT_EQ(Sharps(4), 2);
    EXPECT_EQ(Sharps(5), 0);
    Item& key = *placer.Add(music.GetStaveAt(0), 5, std::make_shared<KeySignature>(3));
    EXPECT_EQ(Sharps(8), 3);
    EXPECT_EQ(Sharps(9), 0);
    placer.Remove(key);
    EXPECT_EQ(Sharps(9), 0);
    // Halving the bar length splits Alpha's four bars into eight, so Beta moves from 5 to 9 but
    // keeps its whole-note bars.
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(2, 4), edit));
    EXPECT_EQ(Heads(), "1 Alpha Vivace 9 Beta Vivace 13 Gamma Vivace");
    EXPECT_EQ(music.GetBarLength(9), kWholeNote);
    EXPECT_EQ(music.GetMeter(9).BarLength(), kWholeNote);
}

} // namespace
