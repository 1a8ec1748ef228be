#include "score/selection/filter_settings.h"

#include "score/bars/bar_editor.h"
#include "score/lines/hairpin.h"
#include "score/lyrics/lyric_item.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/selection_range.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class Filtering : public testing::Test {
protected:
    Filtering() { BuildEmptyScore(music_, 2, 4); }

    void Enter(int stave, int bar, const std::shared_ptr<NoteRest>& chord) {
        BarEditor(*music_.GetStaveAt(stave).GetBarAt(bar), music_.GetMeter(bar), edit_)
            .InsertNoteRest(chord);
    }
    // "bar.stave" of what is selected.
    std::string Selected() {
        std::string text;
        MusicSelectionListIterator walk(edit_, music_.GetSelectionList());
        while (const Selection* const entry = walk.Next())
            text += std::to_string(entry->GetBarNumber()) + "." +
                    std::to_string(entry->GetStaveNumber(music_)) + " ";
        return text;
    }

    Music music_;
    EditContext edit_;
};

TEST_F(Filtering, ASearchGoesRoundTheScore) {
    for (const auto& [stave, bar] : {std::pair(0, 2), std::pair(1, 2), std::pair(0, 4)})
        Enter(stave, bar, MakeChord(0, {35, 37, 39}));
    Enter(0, 1, MakeChord(0, {35}));
    FilterSettings settings;
    settings.notes.count = 3;
    SelectionRange all;
    all.SelectAll(music_);
    std::string found;
    for (int i = 0; i < 4; ++i) {
        EXPECT_TRUE(FindNext(music_, settings, all, edit_));
        found += Selected();
    }
    EXPECT_EQ(found, "2.0 2.1 4.0 2.0 ");
    settings.notes.count = 5;
    EXPECT_FALSE(FindNext(music_, settings, all, edit_));
}

TEST_F(Filtering, ASearchedPassageMayHaveLostItsBars) {
    Enter(0, 2, MakeChord(0, {35}));
    SelectionRange passage;
    passage.SelectAll(music_);
    passage.SetEnd(9, kBarEnd);
    EXPECT_TRUE(FindNext(music_, {}, passage, edit_));
    EXPECT_TRUE(FindNext(music_, {}, passage, edit_));
    EXPECT_EQ(Selected(), "2.0 ");
    passage.SetStart(7, kBarStart);
    EXPECT_FALSE(FindNext(music_, {}, passage, edit_));
}

TEST_F(Filtering, TakesTheNotesThatMatchOrAllOthers) {
    Enter(0, 1, MakeChord(0, {35, 37}));
    Enter(0, 2, MakeChord(0, {42}, 512));
    const struct {
        void (*set)(FilterSettings& settings);
        const char* selected;
    } cases[] = {
        {[](auto& settings) { settings.notes.octave = 5; }, "2.0 "},
        {[](auto& settings) { settings.notes.pitchClass = 4; }, "1.0 "},
        {[](auto& settings) { settings.notes.lengths.shortest = 512; }, "2.0 "},
        {[](auto& settings) {
             settings.notes.lengths = {128, 512, false, false};
         },
         "1.0 2.0 "},
        {[](auto& settings) {
             settings.notes.lengths = {{}, 256, false, false};
         },
         "1.0 "},
        {[](auto& settings) {
             settings.notes.lengths = {384, {}, false, true};
         },
         "2.0 "},
        {[](auto& settings) { settings.hasNotes = false, settings.hasRests = true; },
         "1.0 1.0 2.0 "},
    };
    for (const auto& each : cases) {
        FilterSettings settings;
        settings.isForWholeScore = true;
        each.set(settings);
        EXPECT_TRUE(FilterMusic(music_, settings, false, edit_));
        EXPECT_EQ(Selected(), each.selected);
    }
}

TEST_F(Filtering, WhatIsDeselectedWholeLeavesNothing) {
    Enter(0, 1, MakeChord(0, {35, 37}));
    FilterSettings settings;
    settings.isForWholeScore = true;
    EXPECT_TRUE(FilterMusic(music_, settings, false, edit_));
    settings.isForWholeScore = false;
    EXPECT_TRUE(FilterMusic(music_, settings, true, edit_));
    EXPECT_TRUE(music_.GetSelectionList().IsEmpty());
}

// Delete would take names out of parts that show them alone.
TEST_F(Filtering, TextsOfTheEditorAndNoVoicesSelectNothing) {
    Bar& bar = *music_.GetSystemStave().GetBarAt(1);
    const auto add = [&](const StyleId& style) {
        TextStyle* const found = music_.GetHouseStyle().TextStyles().Find(style);
        bar.AddItem(std::make_shared<SystemTextItem>(int16_t{0}, StyledString(u"Flute", found)));
    };
    FilterSettings settings;
    settings.hasNotes = false;
    settings.hasText = settings.isForWholeScore = true;
    add(StyleIds::TextSystemPageAlignedInstrnametopleft);
    EXPECT_FALSE(FilterMusic(music_, settings, false, edit_));
    add(StyleIds::TextSystemTempo);
    EXPECT_TRUE(FilterMusic(music_, settings, false, edit_));
    EXPECT_EQ(music_.GetSelectionList().GetNumEntries(), 1);
    settings.voices = 0;
    EXPECT_FALSE(FilterMusic(music_, settings, false, edit_));
}

// With both ends: it would tilt when it is moved.
TEST_F(Filtering, LinesAreTakenWhole) {
    Bar& bar = *music_.GetStaveAt(0).GetBarAt(1);
    bar.AddItem(std::make_shared<LyricItem>());
    const Item* const hairpin =
        bar.AddItem(std::make_shared<CrescendoLine>(int16_t{0}, uint8_t{1}, 1024, nullptr));
    FilterSettings settings;
    settings.hasNotes = false;
    settings.hasLines = settings.isForWholeScore = true;
    EXPECT_TRUE(FilterMusic(music_, settings, false, edit_));
    const MusicSelectionList& selection = music_.GetSelectionList();
    ASSERT_EQ(selection.GetNumEntries(), 1);
    EXPECT_EQ(selection.GetFirst(edit_)->GetItem(), hairpin);
    EXPECT_EQ(selection.GetFirst(edit_)->GetMask(), BitMask192(Line::WholeHandle));
}

TEST_F(Filtering, VersesStayWithTheMelody) {
    Enter(0, 1, MakeChord(0, {39}, 256, 1));
    Enter(0, 1, MakeChord(0, {35}, 256, 2));
    Bar& bar = *music_.GetStaveAt(0).GetBarAt(1);
    TextStyle* const verse =
        music_.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse2);
    const Item& words = *bar.AddItem(std::make_shared<LyricItem>(0, StyledString(u"la", verse)));
    ASSERT_EQ(words.Voices(), 2);
    EXPECT_FALSE(SelectionFilter{.voices = 1}.Choose(words).IsEmpty());
    EXPECT_TRUE(SelectionFilter{.voices = 2}.Choose(words).IsEmpty());
}

} // namespace
