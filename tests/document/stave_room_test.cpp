/*
 * Checks how far the layout moves staves and systems apart to keep signs clear of what is next to
 * them, and that the usual distance returns when the signs go. StaveRoom builds an empty score of
 * 60 bars; a test puts in signs, then looks up the system again through the score's pages and
 * compares gaps or heights. Heights grow upwards, so a stave that is pushed down has a smaller y.
 * An edit has to be closed before the layout is read, which is why the ScopedEdits stand in blocks
 * of their own or are temporaries. Undo then takes back one such edit at a time.
 */
#include "document/line_gaps.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/edits/item_placer.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/transposition.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

class StaveRoom : public testing::Test {
protected:
    // The members below are ready before this body runs, so music can be filled here. The staves
    // get the default stave type, which an empty score is not relied on to have.
    explicit StaveRoom(int staves = 2) {
        BuildEmptyScore(music, staves, 60);
        for (const auto& stave : music.Staves())
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    }

    StyledString Words(const StyleId& style, const String& words) {
        return StyledString(words, music.GetHouseStyle().TextStyles().Find(style));
    }
    // The three texts share one edit, so a single Undo removes them together; several tests count
    // on that.
    void AddVerses(int stave, int bar) {
        const ScopedEdit edit(music, u"Lyrics");
        for (const int dy : {-300, -436, -560})
            music.GetStaveAt(stave).GetBarAt(bar)->AddItemUndoable(
                std::make_shared<Text>(0, Words(StyleIds::TextStaffPlain, u"Ky-ri-e"), kAllVoices,
                                       0, static_cast<int16_t>(dy)),
                edit);
    }
    // Looks the system up anew at each call, so a value read after an edit belongs to the present
    // layout. The bar has to be one that the score has.
    const System& GetSystem(int bar, const PartSelection& part = kScore) {
        return *score.GetPages().GetPageForBar(part, bar)->FindSystemOfBar(bar);
    }
    // Before the page is justified.
    int GapBelow(int stave, int bar) { return GetSystem(bar).GetStaves()[stave].gapBelow; }

    // The depth of the lowest text in AddVerses, without its sign; the two have to be changed
    // together.
    static constexpr int kLowestVerse = 560;
    static constexpr int kHalfStave = 64;
    static constexpr int kElsewhere = 40; // a bar on another line

    Score score;
    Music& music = score.GetMusic();
    // Read while the score is still empty, and dependent on score being declared before it.
    const int usual = score.GetScoreOptions().GetDefaultStaveGap(kScore);
};

TEST_F(StaveRoom, IsGivenWhereSignsAreAndNowhereElse) {
    AddVerses(0, 3);
    // The gap has to be more than 560 + 64 = 624: the depth of the lowest verse and half a stave.
    EXPECT_GT(GapBelow(0, 3), kLowestVerse + kHalfStave);
    EXPECT_EQ(GapBelow(0, kElsewhere), usual);
    const std::vector<StaveLayout>& staves = GetSystem(3).GetStaves();
    // The heights are those of the finished page, where justifying may have added to the gap but
    // must not have taken from it.
    EXPECT_GE(staves[0].y - staves[1].y, staves[0].gapBelow);

    {
        const ScopedEdit edit(music, u"Delete");
        Bar& bar = *music.GetStaveAt(0).GetBarAt(3);
        // Searches again after each removal, since the item found last has left the bar; the loop
        // ends when no text remains and FindItem gives null.
        while (Item* const verse = bar.FindItem(TypeCode::Text, kBarStart, kBarEnd))
            bar.RemoveItem(*verse, edit);
    }
    EXPECT_EQ(GapBelow(0, 3), usual);
}

TEST_F(StaveRoom, IsGivenBesideANewNeighbour) {
    // These verses hang below the lower stave, so they don't touch the gap between the two. Once
    // that stave is moved to the top, the same verses lie in the gap and widen it without being
    // edited themselves.
    AddVerses(1, 3);
    EXPECT_EQ(GapBelow(0, 3), usual);
    {
        const ScopedEdit edit(music, u"Staves");
        music.MoveStave(music.GetStaveAt(1), 0, edit);
    }
    EXPECT_GT(GapBelow(0, 3), usual);
}

TEST_F(StaveRoom, LowNotesKeepOffWhatStandsAtTheStaveBelow) {
    const auto enter = [&](int bar, int step) {
        const ScopedEdit edit(music, u"Notes");
        music.GetStaveAt(0).GetBarAt(bar)->AddItemUndoable(MakeChord(0, {step}), edit);
    };
    constexpr int lowStep = 26;
    constexpr int stepOnStave = 37;
    // The same text stands over the lower stave in both bars. Bar 40 gets a note on the stave and
    // keeps the usual gap, so it is the low note of bar 2 meeting the text that makes the
    // difference.
    for (const int bar : {2, kElsewhere})
        music.GetStaveAt(1).GetBarAt(bar)->AddItem(std::make_shared<Text>(
            0, Words(StyleIds::TextStaffPlain, u"Bb7"), kAllVoices, int16_t{0}, int16_t{140}));
    enter(2, lowStep);
    enter(kElsewhere, stepOnStave);
    EXPECT_GT(GapBelow(0, 2), usual);
    EXPECT_EQ(GapBelow(0, kElsewhere), usual);
}

TEST_F(StaveRoom, NotesKeepOffTheNextStaveWhenTheirTranspositionMovesThem) {
    constexpr int stepOnStave = 37;
    constexpr int lastBar = 40;
    for (int bar = 1; bar <= lastBar; ++bar)
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(MakeChord(0, {stepOnStave}, 1024));
    // Reading the gap lays out the pages, so the wider gap further down has to come from measuring
    // again. The transposition goes into bar 1 while bar 40 is checked, so lines far behind the
    // edit have to be measured too.
    EXPECT_EQ(GapBelow(0, lastBar), usual);
    {
        const ScopedEdit edit(music, u"Transposition");
        constexpr TransposingInterval twoOctaves{14, 48};
        ItemPlacer(music, edit)
            .Add(music.GetStaveAt(0), 1, std::make_shared<Transposition>(twoOctaves, twoOctaves));
    }
    EXPECT_GT(GapBelow(0, lastBar), usual);
}

// Gaps that take the place of the usual one can be smaller, too.
TEST_F(StaveRoom, StaysAsTheUserChoseItAndElseIsAtLeastTheUsualOne) {
    constexpr int chosen = 290;
    // A gap of 0 means the usual one, which grows with the signs. A plain 290 is the user's choice
    // and stays 290 even when verses run into it. With true, 290 takes the place of the usual gap
    // but still grows.
    const struct {
        StaveGap gap;
        int withoutSigns;
        bool grows;
    } cases[] = {{0, usual, true}, {chosen, chosen, false}, {StaveGap(chosen, true), chosen, true}};
    for (const auto& [gap, withoutSigns, grows] : cases) {
        {
            const ScopedEdit edit(music, u"Gap");
            for (int bar = 1; bar <= music.GetNumBars(); ++bar)
                music.GetStaveAt(0).GetBarAt(bar)->SetGapBelowStave(gap, edit);
        }
        EXPECT_EQ(GapBelow(0, 3), withoutSigns);
        AddVerses(0, 3);
        EXPECT_EQ(GapBelow(0, 3) > withoutSigns, grows);
        EXPECT_EQ(GapBelow(0, kElsewhere), withoutSigns);
        // Takes back the verses alone. The gap set in this round stays and is overwritten in the
        // next one.
        music.GetHistory().Undo();
    }
}

// Other programs go by that alone.
TEST_F(StaveRoom, IsNamedInFilesAndMeasuredAgainWhenTheyAreOpened) {
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, EditContext());
    constexpr int chosen = 290;
    music.GetStaveAt(0).GetBarAt(kElsewhere)->SetGapBelowStave(chosen, EditContext());
    AddVerses(0, 3);
    AddVerses(1, 3);
    // Starts at the system stave, because the gaps over systems are kept in its bars, and takes
    // the values for the score and the parts alike.
    const auto getGaps = [](const Music& from) {
        std::vector<PartMap<StaveGap>> gaps;
        for (int stave = Music::kSystemStaveNumber; stave < from.GetNumStaves(); ++stave)
            for (const auto& bar : from.GetStave(stave).Bars())
                gaps.push_back(bar->GapBelowStave());
        return gaps;
    };
    const std::vector<PartMap<StaveGap>> own = getGaps(music);
    {
        // While this object lives, the bars hold the measured gaps in place of their own. It was
        // made for the full score, so the part's value stays 0.
        const LineGaps inFile(score.GetPages(), music, score.GetScoreOptions(), kFullScore);
        const PartMap<StaveGap>& gap = music.GetStaveAt(0).GetBarAt(3)->GapBelowStave();
        EXPECT_EQ(gap.Default().size, GapBelow(0, 3));
        EXPECT_EQ(gap.Get(part).size, 0);
        // The end bar is one past the last, so it is the first bar of the next system, and that is
        // where the gap over that system is stored.
        const int next = GetSystem(3).GetEndBar();
        EXPECT_EQ(music.GetSystemStave().GetBarAt(next)->GapBelowStave().Default().size,
                  GetSystem(next).GetSystemGap());
    }
    // The end of the block has put the own gaps back, among them the chosen 290 and the zeros of
    // bars where nothing was chosen.
    EXPECT_EQ(getGaps(music), own);
    ScoreOutMemory file;
    score.WriteDocument(file);
    ScoreInStream stream(file.Finish());
    // Measured gaps must not come back from the file as choices of the user, or they would no
    // longer shrink when the verses are deleted.
    EXPECT_EQ(getGaps(Score(stream).GetMusic()), own);
}

// As they are when the machine is shut down while somebody works.
TEST_F(StaveRoom, IsNotAskedOfScoresThatAreSavedInTheMiddleOfAnEdit) {
    // Lays out the pages for 60 bars and two staves first. The edit below stays open until the
    // test ends, so the score is written while that layout no longer fits the music.
    score.GetPages().GetPageCount(kScore);
    const ScopedEdit edit(music, u"Delete");
    // Takes bars 20 to 60, 41 of them, which leaves 19.
    music.DeleteBars(20, 41, edit);
    music.RemoveStave(music.GetStaveAt(1), edit);
    ScoreOutMemory file;
    score.WriteDocument(file);
    ScoreInStream stream(file.Finish());
    const Score saved(stream);
    EXPECT_EQ(saved.GetMusic().GetNumBars(), 19);
    EXPECT_EQ(saved.GetMusic().GetNumStaves(), 1);
}

TEST_F(StaveRoom, IsGivenInThePartsThatShowTheSigns) {
    const EditContext building;
    const PartSelection upper(music.GetParts().Add({&music.GetStaveAt(0)}, building));
    const PartSelection lower(music.GetParts().Add({&music.GetStaveAt(1)}, building));
    // Empty bars would otherwise be drawn as one multirest, and this part would have no second
    // system to measure. The upper part keeps its multirests and so stays at a single system.
    score.GetScoreOptions().SetShowMultiRests(false, EditContext(lower, nullptr));
    const auto getGapBelowFirst = [&](const PartSelection& part) {
        // Systems count from 0, so this is the gap between the first and the second. In a part of
        // one stave the verses reach into that gap and not into one between staves.
        return score.GetPages().GetPage(part, 0)->GetSystem(1).GetSystemGap();
    };
    const int before = getGapBelowFirst(lower);
    AddVerses(1, 3);
    EXPECT_GT(getGapBelowFirst(lower), before);
    EXPECT_EQ(score.GetPages().GetPage(upper, 0)->GetSystemCount(), 1); // a multirest
    music.GetHistory().Undo();
    EXPECT_EQ(getGapBelowFirst(lower), before);
}

TEST_F(StaveRoom, KeepsSignsOverTheFirstSystemOffTheTitle) {
    const auto add = [&](const StyleId& style, int dy) {
        const auto text = std::make_shared<SystemTextItem>(
            0, Words(style, u"Words of many letters by a poet"), 0, static_cast<int16_t>(dy));
        // The ScopedEdit is a temporary that ends with this statement, so the edit is closed when
        // the height is read below.
        music.GetSystemStave().GetBarAt(1)->AddItemUndoable(text, ScopedEdit(music, u"Text"));
        return GetSystem(1).GetStaves().front().y;
    };
    // Room for the title is set aside as a gap that may still grow, so signs that fit into it
    // leave the system where it is.
    const int room = score.GetScoreOptions().GetDefaultSystemGap(kScore) + Page::kRoomForTitle;
    music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(StaveGap(room, true), EditContext());
    const int height = GetSystem(1).GetStaves().front().y;
    EXPECT_EQ(add(StyleIds::TextSystemPageAlignedLyricist, 0), height);
    EXPECT_EQ(add(StyleIds::TextSystemTempo, 0), height);
    // The texts added before are still there. Raised by 250, the tempo no longer fits and the
    // system has to go down, which means a smaller y.
    EXPECT_LT(add(StyleIds::TextSystemTempo, 250), height);
    music.GetHistory().Undo();
    EXPECT_EQ(GetSystem(1).GetStaves().front().y, height);
}

TEST_F(StaveRoom, KeepsTheFirstSystemOfEachPageOffHeadersAndInsideTheMargin) {
    // With 60 more bars there is a second page, which the next line needs; pages count from 0.
    music.AddBars(1, 60, kWholeNote, EditContext());
    const int bar = score.GetPages().GetPage(kScore, 1)->GetFirstBar();
    const auto add = [&](int at, const StyleId& style, int dy) {
        const auto text = std::make_shared<SystemTextItem>(
            0, Words(style, u"A heading of many letters, as long as the line"), 0,
            static_cast<int16_t>(dy));
        music.GetSystemStave().GetBarAt(at)->AddItemUndoable(text, ScopedEdit(music, u"Text"));
        return text;
    };
    const auto getTop = [&] { return GetSystem(bar).GetStaves().front().y; };
    const int usualTop = getTop();
    // There is no header yet, so what moves the system down is the margin alone. That height is
    // kept to tell it from the further step that the header causes.
    add(bar, StyleIds::TextSystemTempo, 200);
    const int inMargin = getTop();
    EXPECT_LT(inMargin, usualTop);
    // Belongs to bar 1 on the first page but is shown on later ones, so the layout of the second
    // page depends on a text from another page.
    const auto header = add(1, StyleIds::TextSystemPageAlignedHeaderNotp1, 0);
    const int underHeader = getTop();
    EXPECT_LT(underHeader, inMargin);
    constexpr int16_t lower = -20;
    header->SetDy(lower, header->GetBar()->Context(ScopedEdit(music, u"Move")));
    EXPECT_EQ(getTop(), inMargin) << "a header that was moved can stand where it likes";
}

TEST_F(StaveRoom, KeepsLowNotesOfAFullPageOffItsFooter) {
    music.AddBars(1, 60, kWholeNote, EditContext());
    const Page& page = *score.GetPages().GetPage(kScore, 0);
    // The last bar of the page, since the end bar is one past it.
    const int bar = page.GetEndBar() - 1;
    const auto getBottom = [&] { return GetSystem(bar).GetStaves().back().y; };
    const int usualBottom = getBottom();
    constexpr int overEdge = 100; // of the paper
    const auto sign =
        std::make_shared<Text>(0, Words(StyleIds::TextStaffExpression, u"ff"), kAllVoices, 0,
                               static_cast<int16_t>(overEdge - usualBottom));
    music.GetStaveAt(1).GetBarAt(bar)->AddItemUndoable(sign, ScopedEdit(music, u"Dynamics"));
    EXPECT_EQ(getBottom(), usualBottom) << "there is nothing that it touches";
    const auto footer = std::make_shared<SystemTextItem>(
        0, Words(StyleIds::TextSystemPageAlignedFooterOutside, u"A footer under the last bar"), 0,
        0);
    music.GetSystemStave().GetBarAt(1)->AddItemUndoable(footer, ScopedEdit(music, u"Text"));
    EXPECT_GT(getBottom(), usualBottom);
    // The room is made by moving the system up; it must not be sent to the next page.
    EXPECT_EQ(score.GetPages().GetPage(kScore, 0)->GetEndBar(), bar + 1);
    // Two steps, the footer and the sign, each of which was an edit of its own.
    music.GetHistory().Undo(2);
    EXPECT_EQ(getBottom(), usualBottom);
}

TEST_F(StaveRoom, KeepsTheNextSystemOffTheWordsAboveItWhicheverThatIs) {
    const auto getNext = [&](int bar) -> const System& {
        const Page& page = *score.GetPages().GetPageForBar(kScore, bar);
        return page.GetSystem(page.IndexOfSystem(*page.FindSystemOfBar(bar)) + 1);
    };
    const int before = getNext(3).GetSystemGap();
    AddVerses(1, 3);
    EXPECT_GT(getNext(3).GetSystemGap(), before);
    {
        const ScopedEdit edit(music, u"Break");
        // Ends the line right after the verses, so another system follows them than before. The
        // wide gap has to go over to that one, and the system after it gets back the gap it had
        // without verses.
        music.GetScoreBar(3).SetBreakType(BarBreak::EndOfSystem, edit);
    }
    ASSERT_EQ(getNext(3).GetFirstBar(), 4);
    EXPECT_GT(getNext(3).GetSystemGap(), before);
    EXPECT_EQ(getNext(4).GetSystemGap(), before);
}

TEST_F(StaveRoom, OfOlderFilesLetsRehearsalMarksStandBesideWhatHangsFromTheLineAbove) {
    const Page& page = *score.GetPages().GetPage(kScore, 0);
    const int first = page.GetSystem(1).GetFirstBar();
    const int last = page.GetSystem(1).GetEndBar() - 1;
    AddVerses(1, 1);
    // The verses hang at the start of the line above, the mark stands at the end of this one, so
    // they are near each other in height but not side by side.
    music.GetSystemStave().GetBarAt(last)->AddItemUndoable(
        std::make_shared<RehearsalMark>(0, 1, false), ScopedEdit(music, u"Mark"));
    const int belowVerses = GetSystem(first).GetSystemGap();
    EXPECT_GT(belowVerses, score.GetScoreOptions().GetDefaultSystemGap(kScore));
    // Half a stave less than what was measured. Such a gap could grow, so finding exactly this
    // size afterwards shows that the layout accepts the tighter one.
    const int inFile = belowVerses - kHalfStave;
    {
        const ScopedEdit edit(music, u"Gap");
        // The gap is stored by bar, so the whole line gets the same value.
        for (int bar = first; bar <= last; ++bar)
            music.GetSystemStave().GetBarAt(bar)->SetGapBelowStave(StaveGap(inFile, true), edit);
    }
    EXPECT_EQ(GetSystem(first).GetSystemGap(), inFile);
}

TEST_F(StaveRoom, IsGivenOnEachSystemThatALineReaches) {
    const Page* const page = score.GetPages().GetPage(kScore, 0);
    const int nextLine = page->GetSystem(1).GetFirstBar();
    constexpr int16_t low = -400;
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleId(u"line.staff.plain"));
    ASSERT_TRUE(style);
    const auto line = std::make_shared<Line>(int16_t{0}, kAllVoices, kWholeNote, style, int16_t{0},
                                             low, int16_t{0}, low);
    // The line belongs to the last bar before the break. At first it ends there and the next
    // system knows nothing of it; at three whole notes it runs on, and the next system has to make
    // room for an item that none of its own bars holds.
    Bar& bar = *music.GetStaveAt(0).GetBarAt(nextLine - 1);
    bar.AddItemUndoable(line, ScopedEdit(music, u"Line"));
    EXPECT_EQ(GapBelow(0, nextLine + 1), usual);
    {
        const ScopedEdit edit(music, u"Longer");
        line->SetDuration(3 * kWholeNote, bar.Context(edit));
    }
    EXPECT_GT(GapBelow(0, nextLine + 1), -low);
}

// Where a page has several songs, each has its heading over itself.
TEST_F(StaveRoom, SongsThatBeginFurtherDownHaveTheirTitlesOverThem) {
    constexpr int first = 5;
    AddVerses(1, 3);
    const auto setBreak = [&](BarBreak type) {
        music.GetScoreBar(first - 1).SetBreakType(type, ScopedEdit(music, u"Break"));
    };
    // Without a break after bar 4, bar 5 need not begin a system, and a title stands over a system
    // just where one is sure to begin.
    setBreak(BarBreak::EndOfSystem);
    music.GetSystemStave().GetBarAt(first)->AddItemUndoable(
        std::make_shared<SystemTextItem>(
            0, Words(StyleIds::TextSystemPageAlignedTitle, u"A Song of Many Words")),
        ScopedEdit(music, u"Title"));
    const Page& page = *score.GetPages().GetPageForBar(kScore, first);
    const System& song = *page.FindSystemOfBar(first);
    ASSERT_GT(page.IndexOfSystem(song), 0);
    EXPECT_TRUE(page.HasTitlesOver(song));
    const System& above = page.GetSystem(page.IndexOfSystem(song) - 1);
    constexpr int titleDown = 60; // from there
    // The verses have to end above the title. With the last stave above at 2000, the lowest verse
    // is at 1440, so the top of the title has to be below 1500.
    EXPECT_GT(above.GetStaves().back().y - kLowestVerse, page.GetTitleTop(song) - titleDown);

    // Parts break their lines themselves, but there too.
    const PartSelection upper(music.GetParts().Add({&music.GetStaveAt(0)}, EditContext()));
    const Page& ofPart = *score.GetPages().GetPageForBar(upper, first);
    const System& songInPart = *ofPart.FindSystemOfBar(first);
    EXPECT_EQ(songInPart.GetFirstBar(), first);
    EXPECT_TRUE(ofPart.HasTitlesOver(songInPart));

    // Without the break the bar may stand anywhere in its line.
    setBreak(BarBreak::None);
    // The page is looked up again, as the edit changes where the lines break.
    const Page& changed = *score.GetPages().GetPageForBar(kScore, first);
    EXPECT_FALSE(changed.HasTitlesOver(*changed.FindSystemOfBar(first)));
}

// The beam lies half way, wherever that is.
TEST_F(StaveRoom, DynamicsUnderABeamBetweenTheStavesNeedNoMoreWithEachEdit) {
    constexpr int notes = 8;
    constexpr int bar = 3;
    constexpr uint32_t staveBelow = 1;
    // Eight notes of 128 fill the bar under two beams of four. The odd ones are moved to the stave
    // below, so the beams run between the staves and shift when the gap does.
    for (int i = 0; i < notes; ++i) {
        const auto chord = MakeChord(static_cast<int16_t>(i * 128), {i % 2 == 0 ? 37 : 42}, 128);
        const BarEditContext context(EditContext(), bar);
        if (i % 2 != 0) chord->SetCrossStaveType(staveBelow, context);
        chord->SetBeam(i % 4 == 0 ? BeamSetting::Start : BeamSetting::Continue, context);
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(chord);
    }
    constexpr int highStep = 50;
    music.GetStaveAt(1).GetBarAt(bar)->AddItem(MakeChord(0, {highStep}, kWholeNote));
    const int16_t below = -140;
    std::vector<int> gaps;
    // One dynamic and one edit for each note left on the upper stave, which makes four steps to
    // undo.
    for (int i = 0; i < notes; i += 2) {
        const ScopedEdit edit(music, u"Dynamics");
        music.GetStaveAt(0).GetBarAt(bar)->AddItemUndoable(
            std::make_shared<Text>(static_cast<int16_t>(i * 128),
                                   Words(StyleIds::TextStaffExpression, u"mf"), kAllVoices,
                                   int16_t{0}, below),
            edit);
    }
    // Reads the gap before each Undo, so with four, three, two and one dynamic. If a wider gap
    // moved the beam onto the dynamics and that widened the gap again, these values would differ.
    for (int i = 0; i < 4; ++i) {
        gaps.push_back(GapBelow(0, bar));
        music.GetHistory().Undo();
    }
    EXPECT_GT(gaps.back(), 0);
    EXPECT_EQ(gaps, std::vector<int>(4, gaps.back()));
}

class TrioRoom : public StaveRoom {
protected:
    TrioRoom() : StaveRoom(3) {}
};

// The texts at the outer staves meet once the middle one is gone. Its cue is for parts alone, so
// it must not keep the stave in the score.
TEST_F(TrioRoom, IsGivenBetweenTheNeighboursOfAHiddenStaveThatHasOnlyACue) {
    const std::shared_ptr<NoteRest> cue = MakeChord(0, {42});
    Bar& bar = *music.GetStaveAt(1).GetBarAt(2);
    bar.AddItem(cue);
    cue->SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
    cue->SetCueNoteSize(true, bar.Context(EditContext()));
    const auto write = [&](int stave, int16_t dy) {
        music.GetStaveAt(stave).GetBarAt(2)->AddItem(std::make_shared<Text>(
            0, Words(StyleIds::TextStaffPlain, u"div."), kAllVoices, int16_t{0}, dy));
    };
    write(0, -200);
    write(2, 200);
    {
        const ScopedEdit edit(music, u"Hide");
        music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 2, 60, kBarEnd), edit);
        SelectionEditor(music, edit).ClearVisibility();
    }
    const Page& page = *score.GetPages().GetPageForBar(kScore, 2);
    EXPECT_EQ(page.FindSystemOfBar(2)->GetStaves().size(), 2U);
    // The stave below is now the third one. The texts reach 200 down and 200 up, so they need more
    // than 400 between them.
    EXPECT_GT(GapBelow(0, 2), 400);
}

} // namespace
