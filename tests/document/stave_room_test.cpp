#include "document/score.h"
#include "layout/page.h"
#include "score/clipboard/paster.h"
#include "score/edits/item_placer.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/transposition.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

class StaveRoom : public testing::Test {
protected:
    explicit StaveRoom(int staves = 2) {
        BuildEmptyScore(music, staves, 60);
        for (const auto& stave : music.Staves())
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    }

    StyledString Words(const StyleId& style, const String& words) {
        return StyledString(words, music.GetHouseStyle().TextStyles().Find(style));
    }
    void AddVerses(int stave, int bar) {
        const ScopedEdit edit(music, u"Lyrics");
        for (const int dy : {-300, -436, -560})
            music.GetStaveAt(stave).GetBarAt(bar)->AddItemUndoable(
                std::make_shared<Text>(0, Words(StyleIds::TextStaffPlain, u"Ky-ri-e"), kAllVoices,
                                       0, static_cast<int16_t>(dy)),
                edit);
    }
    int GapBelow(const StaveBase& stave, int bar) {
        return stave.GetBarAt(bar)->GapBelowStave().Get(kScore).size;
    }

    Score score;
    Music& music = score.GetMusic();
};

TEST_F(StaveRoom, IsGivenWhereSignsComeAndTakenBackWithThem) {
    AddVerses(0, 3);
    const int gap = GapBelow(music.GetStaveAt(0), 3);
    constexpr int lowestVerse = 560;
    constexpr int halfStave = 64;
    EXPECT_GT(gap, lowestVerse + halfStave);
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), 2), 0);
    EXPECT_EQ(GapBelow(music.GetStaveAt(1), 3), 0);
    const Page* const page = score.GetPages().GetPageForBar(kScore, 3);
    const System& system = *page->FindSystemOfBar(3);
    EXPECT_GE(system.GetStaves()[0].y - system.GetStaves()[1].y, gap);

    music.GetHistory().Undo();
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), 3), 0);
}

TEST_F(StaveRoom, IsGivenBesideANewNeighbour) {
    AddVerses(1, 3);
    EXPECT_EQ(GapBelow(music.GetStaveAt(1), 3), 0);
    {
        const ScopedEdit edit(music, u"Staves");
        music.MoveStave(music.GetStaveAt(1), 0, edit);
    }
    EXPECT_GT(GapBelow(music.GetStaveAt(0), 3), 0);
}

TEST_F(StaveRoom, LowNotesKeepOffTheTablatureBelowThem) {
    const auto enter = [&](int bar) {
        const ScopedEdit edit(music, u"Notes");
        music.GetStaveAt(0).GetBarAt(bar)->AddItemUndoable(MakeChord(0, {29}), edit);
    };
    enter(2);
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), 2), 0);
    music.GetStaveAt(1).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    enter(3);
    EXPECT_GT(GapBelow(music.GetStaveAt(0), 3), 0);
}

TEST_F(StaveRoom, TypedNotesKeepOffWhatStandsAtTheStaveBelow) {
    const auto enter = [&](int bar, int step) {
        const ScopedEdit edit(music, u"Notes");
        music.GetStaveAt(0).GetBarAt(bar)->AddItemUndoable(MakeChord(0, {step}), edit);
    };
    constexpr int lowStep = 29;
    constexpr int stepOnStave = 37;
    for (const int bar : {2, 4})
        music.GetStaveAt(1).GetBarAt(bar)->AddItem(std::make_shared<Text>(
            0, Words(StyleIds::TextStaffPlain, u"Bb7"), kAllVoices, int16_t{0}, int16_t{140}));
    enter(2, lowStep);
    enter(4, stepOnStave);
    EXPECT_GT(GapBelow(music.GetStaveAt(0), 2), 0);
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), 4), 0);
}

TEST_F(StaveRoom, NotesKeepOffTheNextStaveWhenTheirTranspositionMovesThem) {
    constexpr int stepOnStave = 37;
    constexpr int lastBar = 40;
    for (int bar = 1; bar <= lastBar; ++bar)
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(MakeChord(0, {stepOnStave}, 1024));
    const auto findDistance = [&] {
        const Page* const page = score.GetPages().GetPageForBar(kScore, lastBar);
        const auto& staves = page->FindSystemOfBar(lastBar)->GetStaves();
        return staves[0].y - staves[1].y;
    };
    const int before = findDistance();
    {
        const ScopedEdit edit(music, u"Transposition");
        constexpr TransposingInterval twoOctaves{14, 48};
        ItemPlacer(music, edit)
            .Add(music.GetStaveAt(0), 1, std::make_shared<Transposition>(twoOctaves, twoOctaves));
    }
    EXPECT_GT(findDistance(), before);
}

TEST_F(StaveRoom, NotesOfAWholePieceKeepOffTheNextStaveWhenTheyMove) {
    constexpr int stepOnStave = 37;
    constexpr int lastBar = 40;
    for (int bar = 1; bar <= lastBar; ++bar)
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(MakeChord(0, {stepOnStave}, 1024));
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, lastBar, kBarEnd),
                                         EditContext());
    {
        const ScopedEdit edit(music, u"Move");
        SelectionEditor(music, edit).MoveNotesBySteps(-14);
    }
    EXPECT_GT(GapBelow(music.GetStaveAt(0), lastBar), 0);
}

TEST_F(StaveRoom, CopiedNotesKeepOffTheChordNamesBelowThem) {
    constexpr int lowStep = 20;
    music.GetStaveAt(0).GetBarAt(2)->AddItem(MakeChord(0, {lowStep}, 1024));
    for (const int bar : {5, 7})
        music.GetStaveAt(1).GetBarAt(bar)->AddItem(std::make_shared<Text>(
            0, Words(StyleIds::TextStaffPlain, u"Bb7"), kAllVoices, int16_t{0}, int16_t{140}));
    music.GetSelectionList().SelectRange(SelectionRange(0, 2, kBarStart, 0, 2, kBarEnd),
                                         EditContext());
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(music, kScore, copied));
    {
        const ScopedEdit edit(music, u"Paste");
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 5, 0, false}).isPasted);
    }
    EXPECT_GT(GapBelow(music.GetStaveAt(0), 5), 0);
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), 7), 0);
}

TEST_F(StaveRoom, StaysAsTheUserChoseIt) {
    constexpr int chosen = 320;
    music.GetStaveAt(0).GetBarAt(3)->SetGapBelowStave(chosen, EditContext());
    music.GetStaveAt(0).GetBarAt(4)->SetGapBelowStave(StaveGap(chosen, true), EditContext());
    AddVerses(0, 3);
    AddVerses(0, 4);
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), 3), chosen);
    EXPECT_GT(GapBelow(music.GetStaveAt(0), 4), chosen);
}

TEST_F(StaveRoom, IsGivenInThePartsThatShowTheSigns) {
    const EditContext building;
    const PartSelection upper(music.GetParts().Add({&music.GetStaveAt(0)}, building));
    const PartSelection lower(music.GetParts().Add({&music.GetStaveAt(1)}, building));
    score.GetScoreOptions().SetShowMultiRests(false, EditContext(lower, nullptr));
    const Page* const page = score.GetPages().GetPage(lower, 0);
    ASSERT_GT(page->GetSystemCount(), 1);
    const int firstBar = page->GetSystem(1).GetFirstBar();
    const int endBar = page->GetSystem(1).GetEndBar();
    AddVerses(1, 3);
    const auto findGap = [&](const PartSelection& part) {
        int gap = 0;
        for (int bar = firstBar; bar < endBar; ++bar)
            gap = std::max<int>(
                gap, music.GetSystemStave().GetBarAt(bar)->GapBelowStave().Get(part).size);
        return gap;
    };
    EXPECT_GT(findGap(lower), score.GetScoreOptions().GetDefaultSystemGap(lower));
    EXPECT_EQ(findGap(upper), 0);
    music.GetHistory().Undo();
    EXPECT_EQ(findGap(lower), 0);
}

TEST_F(StaveRoom, KeepsSignsOverTheFirstSystemOffTheTitle) {
    const auto add = [&](const StyleId& style, int dy) {
        const auto text = std::make_shared<SystemTextItem>(
            0, Words(style, u"Words of many letters by a poet"), 0, static_cast<int16_t>(dy));
        music.GetSystemStave().GetBarAt(1)->AddItemUndoable(text, ScopedEdit(music, u"Text"));
        return GapBelow(music.GetSystemStave(), 1);
    };
    const int room = score.GetScoreOptions().GetDefaultSystemGap(kScore) + Page::kRoomForTitle;
    music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(StaveGap(room, true), EditContext());
    EXPECT_EQ(add(StyleIds::TextSystemPageAlignedLyricist, 0), room);
    EXPECT_EQ(add(StyleIds::TextSystemTempo, 0), room);
    EXPECT_GT(add(StyleIds::TextSystemTempo, 250), room);
}

TEST_F(StaveRoom, KeepsTheNextSystemOffTheWordsAboveIt) {
    const Page* const page = score.GetPages().GetPage(kScore, 0);
    ASSERT_GT(page->GetSystemCount(), 1);
    const int firstBar = page->GetSystem(1).GetFirstBar();
    const int endBar = page->GetSystem(1).GetEndBar();
    AddVerses(1, 3);
    int gap = 0;
    for (int bar = firstBar; bar < endBar; ++bar)
        gap = std::max(gap, GapBelow(music.GetSystemStave(), bar));
    EXPECT_GT(gap, score.GetScoreOptions().GetDefaultSystemGap(kScore));
}

// What an edit before them pushes on stands over another system then.
TEST_F(StaveRoom, KeepsTheNextPageOffTheWordsThatMayComeToIt) {
    music.AddBars(1, 60, kWholeNote, EditContext());
    const auto findPage = [&](int index) { return score.GetPages().GetPage(kScore, index); };
    const int firstBar = findPage(1)->GetFirstBar();
    const int top = findPage(1)->GetSystem(0).GetStaves()[0].y;
    AddVerses(1, firstBar - 1);
    ASSERT_EQ(findPage(1)->GetFirstBar(), firstBar);
    EXPECT_EQ(findPage(1)->GetSystem(0).GetStaves()[0].y, top);

    const int lastLine = findPage(0)->FindSystemOfBar(firstBar - 1)->GetFirstBar();
    {
        const ScopedEdit edit(music, u"Break");
        music.GetScoreBar(lastLine - 1).SetBreakType(BarBreak::EndOfPage, edit);
    }
    const Page& page = *score.GetPages().GetPageForBar(kScore, firstBar);
    ASSERT_EQ(page.GetFirstBar(), lastLine);
    constexpr int lowestVerse = 560;
    constexpr int halfStave = 64;
    EXPECT_GT(page.GetSystem(0).GetStaves()[1].y - page.GetSystem(1).GetStaves()[0].y,
              lowestVerse + halfStave);
}

TEST_F(StaveRoom, IsGivenOnEachSystemThatALineReaches) {
    const Page* const page = score.GetPages().GetPage(kScore, 0);
    const int nextLine = page->GetSystem(1).GetFirstBar();
    constexpr int16_t low = -400;
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleId(u"line.staff.plain"));
    ASSERT_TRUE(style);
    const auto line = std::make_shared<Line>(int16_t{0}, kAllVoices, kWholeNote, style, int16_t{0},
                                             low, int16_t{0}, low);
    Bar& bar = *music.GetStaveAt(0).GetBarAt(nextLine - 1);
    bar.AddItemUndoable(line, ScopedEdit(music, u"Line"));
    EXPECT_EQ(GapBelow(music.GetStaveAt(0), nextLine + 1), 0);
    {
        const ScopedEdit edit(music, u"Longer");
        line->SetDuration(3 * kWholeNote, bar.Context(edit));
    }
    EXPECT_GT(GapBelow(music.GetStaveAt(0), nextLine + 1), -low);
}

// Where a page has several songs, each has its heading over itself.
TEST_F(StaveRoom, SongsThatBeginFurtherDownHaveTheirTitlesOverThem) {
    constexpr int first = 5;
    AddVerses(1, 3);
    const auto setBreak = [&](BarBreak type) {
        music.GetScoreBar(first - 1).SetBreakType(type, ScopedEdit(music, u"Break"));
    };
    setBreak(BarBreak::EndOfSystem);
    music.GetSystemStave().GetBarAt(first)->AddItemUndoable(
        std::make_shared<SystemTextItem>(
            0, Words(StyleIds::TextSystemPageAlignedTitle, u"A Song of Many Words")),
        ScopedEdit(music, u"Title"));
    const Page& page = *score.GetPages().GetPageForBar(kScore, first);
    const System& song = *page.FindSystemOfBar(first);
    ASSERT_GT(page.IndexOfSystem(song), 0);
    EXPECT_TRUE(page.HasTitlesOver(song));
    constexpr int lowestVerse = 560;
    const System& above = page.GetSystem(page.IndexOfSystem(song) - 1);
    constexpr int titleDown = 60; // from there
    EXPECT_GT(above.GetStaves().back().y - lowestVerse, page.GetTitleTop(song) - titleDown);

    // Parts break their lines themselves, but there too.
    const PartSelection upper(music.GetParts().Add({&music.GetStaveAt(0)}, EditContext()));
    const Page& ofPart = *score.GetPages().GetPageForBar(upper, first);
    const System& songInPart = *ofPart.FindSystemOfBar(first);
    EXPECT_EQ(songInPart.GetFirstBar(), first);
    EXPECT_TRUE(ofPart.HasTitlesOver(songInPart));

    // Without the break the bar may stand anywhere in its line.
    setBreak(BarBreak::None);
    const Page& changed = *score.GetPages().GetPageForBar(kScore, first);
    EXPECT_FALSE(changed.HasTitlesOver(*changed.FindSystemOfBar(first)));
}

// The beam lies half way, wherever that is.
TEST_F(StaveRoom, DynamicsUnderABeamBetweenTheStavesNeedNoMoreWithEachEdit) {
    constexpr int notes = 8;
    constexpr int bar = 3;
    constexpr uint32_t staveBelow = 1;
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
    for (int i = 0; i < notes; i += 2) {
        const ScopedEdit edit(music, u"Dynamics");
        music.GetStaveAt(0).GetBarAt(bar)->AddItemUndoable(
            std::make_shared<Text>(static_cast<int16_t>(i * 128),
                                   Words(StyleIds::TextStaffExpression, u"mf"), kAllVoices,
                                   int16_t{0}, below),
            edit);
    }
    for (int i = 0; i < 4; ++i) {
        gaps.push_back(GapBelow(music.GetStaveAt(0), bar));
        music.GetHistory().Undo();
    }
    EXPECT_GT(gaps.back(), 0);
    EXPECT_EQ(gaps, std::vector<int>(4, gaps.back()));
}

class TrioRoom : public StaveRoom {
protected:
    TrioRoom() : StaveRoom(3) {}
};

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
    EXPECT_GT(GapBelow(music.GetStaveAt(0), 2), 400);
}

} // namespace
