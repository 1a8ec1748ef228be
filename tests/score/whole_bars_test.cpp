/*
 * Tests edits that take out, put in, move or rewrite whole bars, and some that clear a single
 * stave. The fixture builds a score of two staves and ten bars; a test puts signs, texts, lines or
 * breaks into it, runs an edit and looks at the bars around the place. Bars behind the edit get
 * new numbers, so the same music is often looked up under another number than it was put in. Where
 * an edit is undone, its ScopedEdit has closed before Undo is called, and mostly a dump of the
 * score taken earlier must come back.
 */
#include "score/edits/whole_bars.h"

#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/paster.h"
#include "score/edits/item_placer.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <set>

namespace {

class WholeBarsTest : public testing::Test {
protected:
    WholeBarsTest() { BuildEmptyScore(music, 2, 10); }

    // Staves count from 0 and bars from 1. Stave -1 is the system stave, which takes the tempo
    // texts, titles, time signatures and repeat lines here.
    Bar& BarOf(int stave, int bar) { return *music.GetStave(stave).GetBarAt(bar); }
    // ItemPlacer does more than store the item: a time signature placed this way also shortens an
    // empty bar, which the test with the pedal line relies on. AddLine puts its line straight into
    // the bar instead.
    Item* Add(int stave, int bar, std::shared_ptr<Item> item) {
        return ItemPlacer(music, building).Add(music.GetStave(stave), bar, std::move(item));
    }
    std::shared_ptr<Item> MakeClef(const StyleId& id) {
        return std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(id));
    }
    // The length is given in bars of 4/4, so 3 becomes 3 * 1024. The cast relies on AddItem
    // handing back the line that it was given.
    Line* AddLine(int stave, int bar, int bars, const std::shared_ptr<Line>& line) {
        line->SetDurationRaw(bars * kWholeNote);
        return static_cast<Line*>(BarOf(stave, bar).AddItem(line));
    }
    // Reads what is in force as the bar begins, so a clef or key at the end of the bar before
    // already counts. A clef other than the bass, or none at all, reads as "treble".
    std::string SignsAt(int stave, int bar) {
        const StaveState& state =
            music.GetStaveAt(stave).GetPartStateAtBar(PartSelection(), bar, kBeforeBarStart);
        const bool isBass =
            state.GetClefStyle() && state.GetClefStyle()->GetId() == StyleIds::ClefBass;
        return (isBass ? "bass " : "treble ") + std::to_string(state.GetDisplaySharps());
    }
    // Signs that announce a bar stand at the end of the one before it. To count those for bar 5,
    // ask for bar 4.
    int CountSigns(int stave, int bar) {
        int count = 0;
        for (const Item* const item : BarOf(stave, bar).Items())
            count += IsForNextBar(*item);
        return count;
    }
    void Select(int firstStave, int lastStave, int first, int last) {
        music.GetSelectionList().SelectRange(
            SelectionRange(firstStave, first, kBarStart, lastStave, last, kBarEnd), building);
    }
    // A range from the system stave to the last stave takes the bars themselves out, and later
    // bars move up. A range of stave 0 alone clears its music and leaves the bars their numbers.
    // The edit closes on return, so one Undo takes back one deletion.
    void Delete(int firstStave, int lastStave, int first, int last) {
        const ScopedEdit edit(music, u"Delete");
        Select(firstStave, lastStave, first, last);
        SelectionEditor(music, edit).Delete();
    }
    // The selection is cleared again so that it can't influence what the test does next. The copy
    // is used even after its source has been deleted.
    CopiedMusic Copy(int firstStave, int lastStave, int first, int last) {
        Select(firstStave, lastStave, first, last);
        CopiedMusic copied;
        EXPECT_TRUE(CopySelection(music, PartSelection(), copied));
        music.GetSelectionList().Clear(building);
        return copied;
    }
    // A sign holds until the next of its kind, so SignsAt gives "treble 0" for bars 1 to 4, "bass
    // 3" for 5 to 7 and "treble 0" from 8 on.
    void AddSigns() { // bars 5 to 7 are in the bass clef and in A major
        Add(0, 1, MakeClef(StyleIds::ClefTreble));
        Add(0, 5, MakeClef(StyleIds::ClefBass));
        Add(0, 8, MakeClef(StyleIds::ClefTreble));
        Add(0, 1, std::make_shared<KeySignature>(0));
        Add(0, 5, std::make_shared<KeySignature>(3));
        Add(0, 8, std::make_shared<KeySignature>(0));
    }

    // Serves for setup and for edits that a test doesn't undo.
    const EditContext building;
    Music music;
};

// A whole note in bar 2 is tied to the same note in bar 3. The new bar comes between them, so the
// tie would lead into silence, and bar 2 must read as a plain whole note.
TEST_F(WholeBarsTest, TiesEndBeforeNewBars) {
    for (const int bar : {2, 3}) {
        const auto held = MakeChord(0, {35}, 1024);
        held->BuildNotes()[0].SetTied(bar == 2);
        BarEditor(*music.GetStaveAt(0).GetBarAt(bar), music.GetMeter(bar), building)
            .InsertNoteRest(held);
    }
    const ScopedEdit edit(music, u"Bars");
    EXPECT_TRUE(InsertWholeBars(music, 3, 1, 1024, edit));
    EXPECT_EQ(BarText(*music.GetStaveAt(0).GetBarAt(2)), "0 w C4");
}

TEST_F(WholeBarsTest, SignsStayWithTheBarThatTheyAreFor) {
    AddSigns();
    const std::string before = DumpScore(music);
    // The signs for bar 5 stand at the end of bar 4. When bar 4 goes, they must turn up at the end
    // of bar 3, before the old bar 5. When 5 to 7 go, bar 8 follows bar 4 and both are in "treble
    // 0", so no sign may be left between them.
    const struct {
        int first;
        int last;
        int bar; // a bar behind
        const char* signs;
        // Clefs and keys together, counted in the bar before the one looked at.
        int signsBefore;
    } cases[] = {
        {4, 4, 4, "bass 3", 2},
        {5, 5, 5, "bass 3", 2},
        {3, 6, 3, "bass 3", 2},   // they changed among the bars that went
        {5, 7, 5, "treble 0", 0}, // nothing changes any more
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.first);
        Delete(Music::kSystemStaveNumber, 1, row.first, row.last);
        EXPECT_EQ(SignsAt(0, row.bar), row.signs);
        EXPECT_EQ(CountSigns(0, row.bar - 1), row.signsBefore);
        music.GetHistory().Undo();
        EXPECT_EQ(before, DumpScore(music));
    }
    // A new bar goes on with what was before it.
    EXPECT_TRUE(InsertWholeBars(music, 5, 2, kWholeNote, building));
    // The new bars are 5 and 6, and the old bar 5 with its bass clef and three sharps is now 7.
    EXPECT_EQ(SignsAt(0, 6), "treble 0");
    EXPECT_EQ(SignsAt(0, 7), "bass 3");
}

TEST_F(WholeBarsTest, ADoubleBarlineStaysBeforeANewKey) {
    AddSigns();
    constexpr int system = Music::kSystemStaveNumber;
    for (const int bar : {4, 6})
        Add(system, bar, std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
    const auto hasBarline = [&](int bar) {
        return BarOf(system, bar).FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd) != nullptr;
    };
    const std::string before = DumpScore(music);
    // Bar 5 with its new key becomes bar 3, so the double barline from the deleted bar 4 has to go
    // to the end of bar 2.
    Delete(system, 1, 3, 4);
    EXPECT_TRUE(hasBarline(2));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
    // Bars 5 and 7 are both in A major, so here the barline announces nothing and goes with its
    // bar.
    Delete(system, 1, 6, 6); // the key goes on
    EXPECT_FALSE(hasBarline(5));
}

TEST_F(WholeBarsTest, WhatStandsInDeletedBarsGoesWithThem) {
    AddSigns();
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    constexpr int system = Music::kSystemStaveNumber;
    for (const WChar* const words : {u"Allegro", u"rit."})
        Add(system, 8,
            std::make_shared<SystemTextItem>(
                0, StyledString(words, styles.Find(StyleIds::TextSystemTempo))));
    Add(system, 8, std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    music.GetScoreBar(8).SetBreakType(BarBreak::EndOfPage, building);
    const std::string before = DumpScore(music);
    // Bar 9 becomes bar 8. The signs that lead back to "treble 0" stand before the deleted bar and
    // are still needed, while the texts, the repeat and the page break must not slip into bar 7.
    Delete(system, 1, 8, 8);
    // Key signatures may remain in the system stave; another item here would be left over from the
    // deleted bar.
    for (const int bar : {7, 8})
        for (const Item* const item : BarOf(system, bar).Items())
            EXPECT_EQ(item->TypeId(), TypeCode::KeySignature) << bar;
    EXPECT_NE(music.GetScoreBar(7).GetOwnBreak(kFullScore), BarBreak::EndOfPage);
    EXPECT_EQ(SignsAt(0, 8), "treble 0");
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

// Two songs of a book would print their titles on one page.
TEST_F(WholeBarsTest, ASongStillEndsBeforeTheNextTitle) {
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    Add(-1, 7,
        std::make_shared<SystemTextItem>(
            0, StyledString(u"Evening", styles.Find(StyleIds::TextSystemPageAlignedTitle))));
    music.GetScoreBar(6).SetSectionEnd(true, building);
    for (const BarBreak type : {BarBreak::EndOfPage, BarBreak::None}) { // the line may be full
        music.GetScoreBar(6).SetBreakType(type, building);
        {
            const ScopedEdit edit(music, u"Delete");
            // Bars 5 and 6 go and the title moves from bar 7 to bar 5. Bar 4 now stands before it
            // and takes over the section end and the break of bar 6. If that break was None, no
            // page break may be added.
            RemoveWholeBars(music, 5, 2, edit);
        }
        EXPECT_EQ(music.GetScoreBar(4).GetOwnBreak(kFullScore), type);
        EXPECT_TRUE(music.GetScoreBar(4).IsSectionEnd(kFullScore));
        music.GetHistory().Undo();
    }
}

TEST_F(WholeBarsTest, WithoutItsFirstMovementAPieceKeepsItsCopyrightLine) {
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    const auto addText = [&](int bar, const StyleId& style, const WChar* words) {
        Add(-1, bar, std::make_shared<SystemTextItem>(0, StyledString(words, styles.Find(style))));
    };
    // A set, because the order of the texts within bar 1 doesn't matter.
    const auto getTexts = [&] {
        std::set<std::string> texts;
        for (const Item* const item : BarOf(-1, 1).Items())
            if (const auto* text = As<SystemTextItem>(item))
                texts.insert(Utf8Buffer(text->GetStyledString().GetText()).Chars());
        return texts;
    };
    addText(1, StyleIds::TextSystemPageAlignedTitle, u"Morning");
    addText(1, StyleIds::TextSystemPageAlignedCopyright, u"By the school");
    addText(1, StyleIds::TextSystemPageAlignedHeaderNotp1, u"Times of day");
    addText(5, StyleIds::TextSystemPageAlignedTitle, u"Evening");
    music.GetScoreBar(4).SetSectionEnd(true, building);
    const std::string before = DumpScore(music);
    Delete(-1, 1, 1, 4);
    EXPECT_EQ(getTexts(), (std::set<std::string>{"By the school", "Evening", "Times of day"}));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));

    addText(8, StyleIds::TextSystemPageAlignedCopyright, u"By the library"); // each has its own
    Delete(-1, 1, 1, 4);
    EXPECT_EQ(getTexts(), (std::set<std::string>{"Evening", "Times of day"}));
}

TEST_F(WholeBarsTest, SignsThatACutMakesNeedlessLeaveNoGap) {
    AddSigns();
    const auto add = [&](int bar) {
        return Add(Music::kSystemStaveNumber, bar,
                   std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
    };
    const Item* const alone = add(2);
    // Shares the end of bar 4 with the signs for bar 5, so it gets another offset than the barline
    // in bar 2, which stands alone.
    const Item* const announcing = add(4);
    EXPECT_NE(announcing->GetDx(PartSelection()), alone->GetDx(PartSelection()));
    // Bar 8 now follows bar 4 in the same clef and key, so the signs between them go and the
    // barline must return to the plain offset. Bars 2 and 4 aren't deleted, which keeps both
    // pointers valid.
    Delete(Music::kSystemStaveNumber, 1, 5, 7);
    EXPECT_EQ(announcing->GetDx(PartSelection()), alone->GetDx(PartSelection()));
}

// Bars 5 to 7 go before bar 4: no clef is written again where it holds already.
TEST_F(WholeBarsTest, AMovedSectionRepeatsNoSigns) {
    AddSigns();
    Add(0, 3, MakeClef(StyleIds::ClefBass));
    Add(Music::kSystemStaveNumber, 3,
        std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
    const CopiedMusic section = Copy(Music::kSystemStaveNumber, 1, 5, 7);
    // With the system stave in the copy, Paste puts in new bars before bar 4 and doesn't write
    // over those that are there.
    ASSERT_TRUE(section.IsSystemPassage());
    // The copy becomes bars 4 to 6 and the old bar 4 becomes 7. Bar 3 is already in the bass clef,
    // so the copy needs only its three sharps written before it, and bar 7 only the key that takes
    // them back.
    EXPECT_TRUE(Paster(music, building).Paste(section, {0, 4, 0, false}).isPasted);
    EXPECT_EQ(SignsAt(0, 3), "bass 0");
    EXPECT_EQ(SignsAt(0, 4), "bass 3");
    EXPECT_EQ(SignsAt(0, 7), "bass 0");
    EXPECT_EQ(CountSigns(0, 3), 1) << "the key alone";
    EXPECT_EQ(CountSigns(0, 6), 1);
    EXPECT_TRUE(
        BarOf(Music::kSystemStaveNumber, 6).FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
}

TEST_F(WholeBarsTest, NewBarsBelongToTheSectionThatEndsThere) {
    const auto hasBarline = [&](int bar) {
        return BarOf(Music::kSystemStaveNumber, bar)
                   .FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd) != nullptr;
    };
    // The insertion comes first, as MoveEndOfSection is given the last of the new bars, which must
    // exist by then. For bar 4 the new ones are 5 and 6.
    const auto insertBehind = [&](int bar) {
        EXPECT_TRUE(InsertWholeBars(music, bar + 1, 2, kWholeNote, building));
        MoveEndOfSection(music, bar, bar + 2, building);
    };
    AddSigns(); // a new key at bar 5
    for (const int bar : {2, 4})
        Add(Music::kSystemStaveNumber, bar,
            std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
    // The new key moves from bar 5 to bar 7, so the barline before it has to move from bar 4 to
    // bar 6.
    insertBehind(4);
    EXPECT_TRUE(!hasBarline(4) && hasBarline(6));
    insertBehind(2);
    EXPECT_TRUE(hasBarline(2)) << "the key goes on";
}

TEST_F(WholeBarsTest, ClearedMusicLeavesTheClefsAround) {
    AddSigns();
    // Only the music of stave 0 is cleared. The clef at the end of bar 4 belongs to bar 5, which
    // stays, so it must stay too.
    Delete(0, 0, 4, 4);
    EXPECT_EQ(SignsAt(0, 5), "bass 3");
    // This time the bass clef goes with the music that it was for, and bar 6 falls back to the
    // treble. The key isn't a matter of one stave and remains. Bar 7 wasn't cleared and needs a
    // bass clef of its own.
    Delete(0, 0, 4, 6);
    EXPECT_EQ(SignsAt(0, 6), "treble 3");
    EXPECT_EQ(SignsAt(0, 7), "bass 3");
}

// Meanwhile the bar behind it needs a clef.
TEST_F(WholeBarsTest, APassageWithAClefIsCutAndComesBack) {
    AddSigns();
    // Counts through the whole stave, so that a clef too many is noticed as well as one that is
    // missing.
    const auto countClefs = [&] {
        int count = 0;
        for (const auto& bar : music.GetStaveAt(0).Bars())
            count += static_cast<int>(std::ranges::count_if(
                bar->Items(), [](const Item* item) { return item->TypeId() == TypeCode::Clef; }));
        return count;
    };
    const int before = countClefs();
    const CopiedMusic copied = Copy(0, 0, 4, 5);
    // The bass clef of bar 5 goes, but bar 6 is still in the bass and gets one in exchange, so the
    // total stays the same.
    Delete(0, 0, 4, 5);
    EXPECT_EQ(countClefs(), before);
    const ScopedEdit edit(music, u"Paste");
    // The pasted passage brings its clef back, so the one that was written for bar 6 meanwhile has
    // to go, or there would be one more than before.
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 4, .snapsToNotes = false}).isPasted);
    EXPECT_EQ(countClefs(), before);
}

TEST_F(WholeBarsTest, CopiesTakeTheirOwnClefAndNotTheNextOne) {
    AddSigns();
    const auto paste = [&](const CopiedMusic& copied) {
        EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 3, 0, false}).isPasted);
    };
    // The bass clef at the end of bar 4 is for bar 5 and isn't copied with bar 4, so the bar
    // behind the pasted one stays in the treble.
    paste(Copy(0, 0, 4, 4));
    EXPECT_EQ(SignsAt(1, 4), "treble 0");
    paste(Copy(0, 0, 6, 6));
    EXPECT_EQ(SignsAt(1, 3), "treble 0") << "a clef that is merely in force";
    Add(1, 1, MakeClef(StyleIds::ClefTreble));
    // Bar 5 owns the clef that stands before it and brings it along. Its three sharps don't come,
    // as only stave 0 was copied. Bar 4 of the target must then be put back into the treble.
    paste(Copy(0, 0, 5, 5));
    EXPECT_EQ(SignsAt(1, 3), "bass 0");
    EXPECT_EQ(SignsAt(1, 4), "treble 0") << "the music behind";
}

TEST_F(WholeBarsTest, LinesKeepTheirEnds) {
    // Two repeat lines that touch: the first covers bars 3 and 4, the second covers bar 5.
    const auto addRepeat = [&] {
        Line* const first = AddLine(-1, 3, 2, std::make_shared<RepeatTimeLine>());
        return std::pair(first, AddLine(-1, 5, 1, std::make_shared<RepeatTimeLine>()));
    };
    const auto [first, second] = addRepeat();
    Line* const octave = AddLine(0, 2, 3, std::make_shared<OctavaLine>(0, 1));
    // To the first note of bar 5.
    BarEditor(BarOf(0, 5), music.GetMeter(5), building).InsertNoteRest(MakeChord(0, {40}));
    Line* const slur = AddLine(0, 4, 1, std::make_shared<Slur>(0, 1));
    const std::string before = DumpScore(music);
    // A whole number of 4/4 bars; the division drops what is shorter than a bar.
    const auto bars = [](const Line* line) { return line->GetDuration() / kWholeNote; };
    {
        const ScopedEdit edit(music, u"Create");
        // The new bar 4 falls inside first, which covers bars 3 and 4, and inside octave, which
        // covers 2 to 4, so both grow by one bar.
        InsertWholeBars(music, 4, 1, kWholeNote, edit);
        EXPECT_EQ(bars(first), 3);
        EXPECT_EQ(bars(octave), 4);
        // The slur is now in bar 5 and its last note moves from bar 6 to bar 7, so it must reach
        // over two bars. The first repeat ends with bar 5 and keeps its three bars. The second
        // starts at the new bar 6 and takes it in, which leaves no gap between the two.
        InsertWholeBars(music, 6, 1, kWholeNote, edit);
        EXPECT_EQ(bars(slur), 2);
        EXPECT_EQ(bars(first), 3);
        EXPECT_EQ(second->GetBar()->GetIndex(), 6) << "what follows the repeat";
        EXPECT_EQ(bars(second), 2);
    }
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
    // The octave line and the first repeat begin in deleted bars but reach past them. The same
    // objects must move to the first bar that is left, the old 4 and now 2, with one bar
    // remaining; the pointers are still read here.
    Delete(Music::kSystemStaveNumber, 1, 2, 3);
    EXPECT_EQ(bars(octave), 1);
    EXPECT_EQ(octave->GetBar()->GetIndex(), 2);
    EXPECT_EQ(bars(first), 1);
    EXPECT_EQ(bars(slur), 1);
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

TEST_F(WholeBarsTest, TheHeadOfThePieceStandsAtItsFirstBar) {
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    const Item* const title =
        Add(-1, 1,
            std::make_shared<SystemTextItem>(
                0, StyledString(u"Ländler", styles.Find(StyleIds::TextSystemPageAlignedTitle))));
    const Item* const tempo =
        Add(-1, 1,
            std::make_shared<SystemTextItem>(
                0, StyledString(u"Lento", styles.Find(StyleIds::TextSystemTempo))));
    const Item* const time = Add(-1, 1, std::make_shared<TimeSignature>(3, 4));
    constexpr int16_t room = 600;
    BarOf(-1, 1).SetGapBelowStave(room, building);
    // After the insertion bar 3 is the old first bar, and its room must not stay with it. The
    // pointers are compared as well, so the items themselves have to move and not just copies of
    // them.
    const auto expectHead = [&] {
        for (const Item* const item : {title, tempo, time})
            EXPECT_EQ(item->GetBar(), &BarOf(-1, 1)) << item->TypeId();
        EXPECT_EQ(BarOf(-1, 1).GapBelowStave().Default().size, room);
        EXPECT_EQ(BarOf(-1, 3).GapBelowStave().Default().size, 0);
    };
    const std::string before = DumpScore(music);
    {
        const ScopedEdit edit(music, u"Create");
        // A bar of 3/4 lasts 3 * 256 = 768, which fits the time signature that moves to the new
        // first bar.
        InsertWholeBars(music, 1, 2, 768, edit);
        expectHead();
    }
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
    Delete(Music::kSystemStaveNumber, 1, 1, 1);
    expectHead();
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));

    // Before the piece, and behind it: the title comes once, and every copy has its tempo.
    const CopiedMusic copied = Copy(Music::kSystemStaveNumber, 1, 1, 1);
    // The second paste comes after the first has shifted the bars. With the original there are
    // three tempi in the end, but just one title, the first object, now in the new bar 1.
    for (const int bar : {1, 6})
        EXPECT_TRUE(Paster(music, building).Paste(copied, {0, bar, 0, false}).isPasted);
    EXPECT_EQ(title->GetBar(), &BarOf(-1, 1));
    int titles = 0;
    int tempi = 0;
    for (const auto& bar : music.GetSystemStave().Bars())
        for (const Item* const item : bar->Items())
            if (const auto* const text = dynamic_cast<const SystemTextItem*>(item))
                (text->IsOnPage() ? titles : tempi) += 1;
    EXPECT_EQ(titles, 1);
    EXPECT_EQ(tempi, 3);
}

TEST_F(WholeBarsTest, BarsOfANewTimeKeepRoomAndRepeats) {
    // The bars need notes. Empty ones can simply get shorter, and nothing would be carried across
    // the new barlines.
    for (int bar = 1; bar <= 10; ++bar)
        BarEditor(BarOf(0, bar), music.GetMeter(bar), building)
            .InsertNoteRest(MakeChord(0, {40}, kWholeNote));
    constexpr int16_t room = 600;
    BarOf(-1, 1).SetGapBelowStave(room, building);
    // Both repeats close their bars although the position given is 0, so they stand after eight
    // and after twelve crotchets.
    Add(-1, 2, std::make_shared<SpecialBarline>(BarlineType::EndRepeat, 0));
    Add(-1, 3, std::make_shared<SpecialBarline>(BarlineType::EndRepeat, 0));
    AddLine(-1, 2, 1, std::make_shared<RepeatTimeLine>())->StorePosition(kBarStart);
    // Two bars of 3/4 hold six crotchets, so the repeat after eight falls 2 * 256 = 512 into bar
    // 3. The one after twelve meets the end of bar 4 exactly.
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), building));
    EXPECT_EQ(BarOf(-1, 1).GapBelowStave().Default().size, room);
    // After eight and after twelve crotchets.
    EXPECT_TRUE(BarOf(-1, 3).FindItem(TypeCode::SpecialBarline, 512, 512));
    EXPECT_TRUE(BarOf(-1, 4).FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    // The line began with the old bar 2, after four crotchets. One bar of 3/4 holds three, so it
    // now starts one crotchet, 256, into bar 2.
    EXPECT_TRUE(BarOf(-1, 2).FindItem(TypeCode::RepeatTimeLine, 256, 256));
}

TEST_F(WholeBarsTest, BarsOfTheSameLengthAreBeamedAnew) {
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(3, 4), building));
    for (int position = 0; position < 768; position += 128)
        BarEditor(BarOf(0, 2), music.GetMeter(2), building)
            .InsertNoteRest(MakeChord(position, {40}, 128));
    // Position 384 is three quavers of 128. In 3/4 the fourth quaver goes on with a beam, while in
    // 6/8 it begins the second group of three.
    const NoteRest& fourth = *BarOf(0, 2).FindNoteRestAt(384, 1);
    EXPECT_EQ(fourth.Beam(), BeamSetting::Continue);
    EXPECT_TRUE(HasNotesInTime(music, 1));
    ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(6, 8), building));
    // Bars of 3/4 and of 6/8 both last 768, so the note must still be the same object with only
    // its beam changed. Bars written anew would have another one here.
    EXPECT_EQ(&fourth, BarOf(0, 2).FindNoteRestAt(384, 1));
    EXPECT_EQ(fourth.Beam(), BeamSetting::Start);
}

TEST_F(WholeBarsTest, RepeatsFindTheirBarlineAgain) {
    for (int bar = 1; bar <= 10; ++bar)
        BarEditor(BarOf(0, bar), music.GetMeter(bar), building)
            .InsertNoteRest(MakeChord(0, {40}, kWholeNote));
    Add(-1, 3, std::make_shared<SpecialBarline>(BarlineType::EndRepeat, 0));
    // The repeat stands after twelve crotchets. Two bars of 5/4 hold ten, which puts it 2 * 256 =
    // 512 into bar 3. Back in 4/4 it meets a barline again and must be found at kBarEnd, not at a
    // position within a bar.
    for (const int beats : {5, 4}) {
        ASSERT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(beats, 4), building));
        const int16_t position = beats == 5 ? 512 : kBarEnd;
        EXPECT_TRUE(BarOf(-1, 3).FindItem(TypeCode::SpecialBarline, position, position)) << beats;
    }
}

TEST_F(WholeBarsTest, WhatStandsInAnEmptyBarStaysThereWhenItGetsShorter) {
    auto pedal = std::make_shared<PedalLine>(768, 1);
    pedal->SetDurationRaw(256);
    const Item* const line = Add(0, 2, pedal);
    // The bar shrinks from 1024 to 512, so the pedal at 768 would start behind its end. It moves
    // back to 512 - 256 = 256, where its full length still fits.
    Add(-1, 2, std::make_shared<TimeSignature>(2, 4));
    EXPECT_EQ(line->GetBar(), &BarOf(0, 2));
    EXPECT_EQ(line->Position(), 256);
    EXPECT_EQ(static_cast<const Line*>(line)->GetDuration(), 256);
}

// Of ten bars in 4/4, where systems and pages end: at the nearest barline.
TEST_F(WholeBarsTest, BarsOfANewTimeKeepTheirBreaks) {
    for (int bar = 1; bar <= 10; ++bar)
        BarEditor(BarOf(0, bar), music.GetMeter(bar), building)
            .InsertNoteRest(MakeChord(0, {40}, kWholeNote));
    const auto setBreak = [&](int bar, BarBreak type) {
        music.GetScoreBar(bar).SetBreakType(type, building);
    };
    setBreak(3, BarBreak::EndOfPage);
    setBreak(4, BarBreak::MiddleOfSystem);
    setBreak(5, BarBreak::EndOfSystemOrPage);
    setBreak(10, BarBreak::EndOfPage);
    // Returns "bar:type" for the bars that have a break. The types come out as numbers: the first
    // result shows 4 for EndOfPage, 1 for MiddleOfSystem and 6 for EndOfSystemOrPage.
    const auto rewrite = [&](int beats) {
        EXPECT_TRUE(ChangeTime(music, 1, std::make_shared<TimeSignature>(beats, 4), building));
        std::string breaks;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
            const BarBreak type = music.GetScoreBar(bar).GetOwnBreak(kFullScore);
            if (type != BarBreak::None)
                breaks += std::to_string(bar) + ":" + std::to_string(static_cast<int>(type)) + " ";
        }
        return breaks;
    };
    BarOf(1, 2).ChangeMakesStaveVisible(false, building);
    music.GetScoreBar(5).SetLhsIndent(100, building);
    const auto findGaps = [&] {
        std::vector<int> bars;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            if (music.GetScoreBar(bar).GetLhsIndent(kFullScore) > 0) bars.push_back(bar);
        return bars;
    };
    // A 4/4 bar becomes two of 2/4. The page end goes from bar 3 to 6. Bars 4 and 5, which stay in
    // one system, become 7 to 10, so 7, 8 and 9 need the mark that holds them together. The indent
    // at bar 5 goes to bar 9.
    EXPECT_EQ(rewrite(2), "6:4 7:1 8:1 9:1 10:6 20:4 ");
    EXPECT_EQ(findGaps(), std::vector<int>{9});
    // The old bar 2, hidden in the second stave, has become bars 3 and 4.
    for (int bar = 1; bar <= 20; ++bar)
        EXPECT_EQ(BarOf(1, bar).MakesStaveVisible(PartSelection()), bar != 3 && bar != 4) << bar;
    // Starts from the 2/4 bars. The break after 20 crotchets lies between the barlines at 18 and
    // 21 and takes the nearer one, the end of bar 7. The indent after 16 goes back to 15, the
    // start of bar 6. Forty crotchets fill 14 bars, the last one not quite.
    EXPECT_EQ(rewrite(3), "4:4 5:1 6:1 7:6 14:4 ");
    EXPECT_EQ(findGaps(), std::vector<int>{6});
}

TEST_F(WholeBarsTest, MusicThatComesBackIntoAnEmptyScoreHasTheRoomUnderItsTitle) {
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(1)}, building);
    BarOf(-1, 1).SetGapBelowStave(900, building);
    // Sets the room for the part alone; the default that the score uses stays 900.
    BarOf(-1, 1).SetGapBelowStave(500, EditContext(part));
    music.GetScoreBar(1).SetLhsIndent(80, building);
    Select(-1, 1, 1, 10);
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
    // The range covers all ten bars, so the score has none left, and the rooms and the indent have
    // to come back out of the copy.
    Delete(-1, 1, 1, 10);
    ASSERT_EQ(music.GetNumBars(), 0);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {}).isPasted);
    EXPECT_EQ(BarOf(-1, 1).GapBelowStave().Default().size, 900);
    EXPECT_EQ(BarOf(-1, 1).GapBelowStave().Get(part).size, 500);
    EXPECT_EQ(music.GetScoreBar(1).GetLhsIndent(kFullScore), 80);
}

// The score hides the second stave, which a part shows.
TEST_F(WholeBarsTest, BarsAddedInAPartStayHiddenInTheScore) {
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(1)}, building);
    BarOf(1, 10).ChangeMakesStaveVisible(false, building);
    PartSelection shown(part);
    shown.force = true;
    BarOf(1, 10).ChangeMakesStaveVisible(true, EditContext(shown, nullptr));
    const ScopedEdit edit(music, u"Add Bars", part);
    // Bar 11 is one past the last, so the new bars are appended. They must take over both settings
    // of bar 10, hidden in the score and shown in the part, although the edit itself belongs to
    // the part.
    EXPECT_TRUE(InsertWholeBars(music, 11, 2, kWholeNote, edit));
    EXPECT_FALSE(BarOf(1, 12).MakesStaveVisible(PartSelection()));
    EXPECT_TRUE(BarOf(1, 12).MakesStaveVisible(PartSelection(part)));
}

TEST_F(WholeBarsTest, APieceThatLosesItsStartBeginsInTheTimeOfItsMusic) {
    Add(-1, 1, std::make_shared<TimeSignature>(4, 4));
    Add(-1, 2, std::make_shared<TimeSignature>(2, 4));
    // Bar 3 has no time signature of its own but is in the 2/4 that starts at bar 2. As the new
    // bar 1 it has to get one, and its length is 2 * 256 = 512.
    Delete(Music::kSystemStaveNumber, 1, 1, 2);
    EXPECT_EQ(music.GetMeter(1).BarLength(), 512);
    EXPECT_TRUE(BarOf(-1, 1).FindItem(TypeCode::TimeSignature, kBarStart, kBarStart));
}

// Bars 1 to 3 stay in one line. One that gets too full can end after the new bars.
TEST_F(WholeBarsTest, NewBarsLeaveTheMarksOfOthersAndHaveNone) {
    for (const int bar : {1, 2})
        music.GetScoreBar(bar).SetBreakType(BarBreak::MiddleOfSystem, building);
    music.GetScoreBar(3).SetBreakType(BarBreak::EndOfSystem, building);
    // The thirty new bars are 2 to 31 and stay unmarked. The old bars 2 and 3 take their marks
    // along to 32 and 33.
    InsertWholeBars(music, 2, 30, kWholeNote, building);
    std::string marked;
    for (int bar = 1; bar <= music.GetNumBars(); ++bar)
        if (music.GetScoreBar(bar).GetOwnBreak(kFullScore) != BarBreak::None)
            marked += std::to_string(bar) + " ";
    EXPECT_EQ(marked, "1 32 33 ");
}

TEST_F(WholeBarsTest, APastedTimeSetsTheLengthOfEmptyBars) {
    Add(-1, 2, std::make_shared<TimeSignature>(3, 4));
    Add(-1, 3, std::make_shared<TimeSignature>(4, 4));
    const CopiedMusic copied = Copy(Music::kSystemStaveNumber, 1, 2, 2);
    // One bar of 3/4 goes in before bar 8. Behind it there are no notes that need the old time, so
    // bar 10 gets 3 * 256 = 768 too.
    EXPECT_TRUE(Paster(music, building).Paste(copied, {0, 8, 0, false}).isPasted);
    EXPECT_EQ(music.GetBarLength(10), 768);
    BarEditor(BarOf(0, 7), music.GetMeter(7), building).InsertNoteRest(MakeChord(0, {40}));
    // Bar 7 now has a note and moves to 8. Because of it the music behind the pasted bar keeps its
    // 4/4, so bar 6 is back at 1024.
    EXPECT_TRUE(Paster(music, building).Paste(copied, {0, 5, 0, false}).isPasted);
    EXPECT_EQ(music.GetBarLength(5), 768);
    EXPECT_EQ(music.GetMeter(6).BarLength(), 1024);
    EXPECT_EQ(music.GetBarLength(6), 1024);
}

TEST_F(WholeBarsTest, APastedTimeEndsWithItsSong) {
    Add(-1, 2, std::make_shared<TimeSignature>(3, 4));
    Add(-1, 3, std::make_shared<TimeSignature>(4, 4));
    music.GetScoreBar(7).SetSectionEnd(true, building);
    const auto& styles = music.GetHouseStyle().TextStyles();
    BarOf(-1, 8).AddItem(std::make_shared<SystemTextItem>(
        0, StyledString(u"Song", styles.Find(StyleIds::TextSystemPageAlignedTitle))));
    BarEditor(BarOf(0, 8), music.GetMeter(8), building).InsertNoteRest(MakeChord(0, {40}));
    const CopiedMusic copied = Copy(Music::kSystemStaveNumber, 1, 2, 2);
    // The old bars 5 to 7 become 6 to 8, silent up to the end of their song, and take the 3/4. The
    // next song, with its title and a note, now begins at bar 9 and has to be in 4/4 again.
    EXPECT_TRUE(Paster(music, building).Paste(copied, {0, 5, 0, false}).isPasted);
    EXPECT_EQ(music.GetBarLength(8), 768) << "silent bars go on in the new time";
    for (const int bar : {9, 10}) {
        EXPECT_EQ(music.GetMeter(bar).BarLength(), 1024) << bar;
        EXPECT_EQ(music.GetBarLength(bar), 1024) << bar;
    }
}

} // namespace
