/*
 * Checks how parts of a score are picked by settings: searched one after the other, selected or
 * deselected in bulk, or judged singly by voice and by player. Each test puts chords, texts, lines
 * or keys into a small score and then calls FindNext, FilterMusic or FilterSelection, or asks
 * SelectionFilter::Choose about single items. The first three work on the selection list that the
 * score itself owns, so what one call leaves there can be the starting point of the next. Choose
 * gives its answer without touching that list.
 */
#include "score/selection/filter_settings.h"

#include "score/bars/bar_editor.h"
#include "score/lines/hairpin.h"
#include "score/lyrics/lyric_item.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/selection_filter.h"
#include "score/selection/selection_range.h"
#include "score/signatures/key_signature.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// GoogleTest builds a new fixture for each test, so neither chords nor selections carry over from
// one test to the next.
class Filtering : public testing::Test {
protected:
    // Two staves, numbered from 0, and four bars, which the tests number from 1.
    Filtering() { BuildEmptyScore(music_, 2, 4); }

    // The chord carries its own position, length and voice, so a second chord at position 0 can
    // share the bar with the first if it has another voice.
    void Enter(int stave, int bar, const std::shared_ptr<NoteRest>& chord) {
        BarEditor(*music_.GetStaveAt(stave).GetBarAt(bar), music_.GetMeter(bar), edit_)
            .InsertNoteRest(chord);
    }
    // "bar.stave" of what is selected.
    std::string Selected() {
        // Each entry adds its place and a space, in the order of the list. Expected strings
        // therefore end in a space, and a bar with two chosen items appears twice, as in "1.0 1.0
        // ".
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
    // Stands first in the score but has one note, so a search for three must pass over it.
    Enter(0, 1, MakeChord(0, {35}));
    FilterSettings settings;
    settings.notes.count = 3;
    SelectionRange all;
    all.SelectAll(music_);
    std::string found;
    // Each round goes on behind what the round before has selected: 2.0, then the other stave of
    // the same bar, 2.1, then 4.0. Nothing matches after that, so the fourth round starts from the
    // front and comes to 2.0 again.
    for (int i = 0; i < 4; ++i) {
        EXPECT_TRUE(FindNext(music_, settings, all, edit_));
        found += Selected();
    }
    EXPECT_EQ(found, "2.0 2.1 4.0 2.0 ");
    // No chord has five notes, so the search has to end with false after its turn round the score.
    settings.notes.count = 5;
    EXPECT_FALSE(FindNext(music_, settings, all, edit_));
}

TEST_F(Filtering, ASearchedPassageMayHaveLostItsBars) {
    Enter(0, 2, MakeChord(0, {35}));
    SelectionRange passage;
    passage.SelectAll(music_);
    // The score ends with bar 4; the search has to make do with the bars of the passage that
    // exist.
    passage.SetEnd(9, kBarEnd);
    EXPECT_TRUE(FindNext(music_, {}, passage, edit_));
    // The only match is already selected, and going round leads back to it, which still counts as
    // found.
    EXPECT_TRUE(FindNext(music_, {}, passage, edit_));
    EXPECT_EQ(Selected(), "2.0 ");
    // Bars 7 to 9 all lie behind the last bar, so the chord in bar 2 is out of reach.
    passage.SetStart(7, kBarStart);
    EXPECT_FALSE(FindNext(music_, {}, passage, edit_));
}

TEST_F(Filtering, TakesTheNotesThatMatchOrAllOthers) {
    Enter(0, 1, MakeChord(0, {35, 37}));
    Enter(0, 2, MakeChord(0, {42}, 512));
    // The chords differ in pitch and length, so each case can tell them apart. The first six cases
    // rely on hasNotes being on by default.
    const struct {
        void (*set)(FilterSettings& settings);
        const char* selected;
    } cases[] = {
        {[](auto& settings) { settings.notes.octave = 5; }, "2.0 "},
        {[](auto& settings) { settings.notes.pitchClass = 4; }, "1.0 "},
        {[](auto& settings) { settings.notes.lengths.shortest = 512; }, "2.0 "},
        {[](auto& settings) {
             // The limits are inclusive: the second chord is exactly 512 long and still passes.
             settings.notes.lengths = {128, 512, false, false};
         },
         "1.0 2.0 "},
        {[](auto& settings) {
             // An empty limit leaves its side open. Up to 256 lets the first chord in and keeps
             // the 512 out.
             settings.notes.lengths = {{}, 256, false, false};
         },
         "1.0 "},
        {[](auto& settings) {
             // From 384 upwards 512 passes; the first chord does not, being no longer than 256 by
             // the case before.
             settings.notes.lengths = {384, {}, false, true};
         },
         "2.0 "},
        {[](auto& settings) { settings.hasNotes = false, settings.hasRests = true; },
         "1.0 1.0 2.0 "},
    };
    // The last case finds the rests that fill up the bars behind the chords, two in bar 1 and one
    // in bar 2. Bars without chords add nothing.
    for (const auto& each : cases) {
        FilterSettings settings;
        // Without this the selection left by the case before would limit what can be found.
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
    // Now the filter looks at the selection only, and the true below takes matches out of it. The
    // result says that something matched, not that something is left, so it is true although the
    // list ends up empty.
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
    // The only text in the score so far, and one the filter does not count, hence false.
    add(StyleIds::TextSystemPageAlignedInstrnametopleft);
    EXPECT_FALSE(FilterMusic(music_, settings, false, edit_));
    // Now there is a match, but one entry and not two, as the first text is still passed over.
    add(StyleIds::TextSystemTempo);
    EXPECT_TRUE(FilterMusic(music_, settings, false, edit_));
    EXPECT_EQ(music_.GetSelectionList().GetNumEntries(), 1);
    // The tempo text still fits the other settings, but without a voice nothing passes.
    settings.voices = 0;
    EXPECT_FALSE(FilterMusic(music_, settings, false, edit_));
}

// With both ends: it would tilt when it is moved.
TEST_F(Filtering, LinesAreTakenWhole) {
    Bar& bar = *music_.GetStaveAt(0).GetBarAt(1);
    // Shares the bar with the hairpin to show that hasLines does not take lyrics.
    bar.AddItem(std::make_shared<LyricItem>());
    const Item* const hairpin =
        bar.AddItem(std::make_shared<CrescendoLine>(int16_t{0}, uint8_t{1}, 1024, nullptr));
    FilterSettings settings;
    settings.hasNotes = false;
    settings.hasLines = settings.isForWholeScore = true;
    EXPECT_TRUE(FilterMusic(music_, settings, false, edit_));
    const MusicSelectionList& selection = music_.GetSelectionList();
    // Ends the test on a wrong count, because the lines below dereference the first entry.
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
    // The words report voice 2, yet the filter for voice 1 takes them and the one for voice 2 does
    // not. Going by Voices() alone would part the second verse from its melody.
    EXPECT_FALSE(SelectionFilter{.voices = 1}.Choose(words).IsEmpty());
    EXPECT_TRUE(SelectionFilter{.voices = 2}.Choose(words).IsEmpty());
}

// As imported files have them: both voices sing at the same time, each its own words.
TEST_F(Filtering, WordsOfAVoiceAreItsOwnAndCommonSignsEverybodys) {
    Enter(0, 1, MakeChord(0, {39}, 256, 1));
    Enter(0, 1, MakeChord(0, {35}, 256, 2));
    Bar& bar = *music_.GetStaveAt(0).GetBarAt(1);
    const auto& styles = music_.GetHouseStyle().TextStyles();
    TextStyle* const verse = styles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    const auto sing = [&](uint8_t voices) -> const Item& {
        const auto words = std::make_shared<LyricItem>(0, StyledString(u"la", verse));
        // Set by hand before the item is added, so that the three lyrics share style and position
        // and differ in their voices alone.
        words->StoreVoices(voices);
        return *bar.AddItem(words);
    };
    const Item& upper = sing(1);
    const Item& lower = sing(2);
    const Item& common = sing(kAllVoices);
    const Item& dynamic = *bar.AddItem(std::make_shared<Text>(
        0, StyledString(u"p", styles.Find(StyleIds::TextStaffExpression)), kAllVoices));
    const auto chosenBy = [&](uint8_t voice, bool isAlone) {
        const SelectionFilter filter{.voices = voice, .isOfVoicesAlone = isAlone};
        std::string chosen;
        for (const auto& [item, name] : {std::pair(&upper, 'u'), std::pair(&lower, 'l'),
                                         std::pair(&common, 'c'), std::pair(&dynamic, 'd')})
            if (!filter.Choose(*item).IsEmpty()) chosen += name;
        return chosen;
    };
    // Words for all voices go with voice 1 and not with voice 2, while the dynamic, also for all
    // voices, goes with either.
    EXPECT_EQ(chosenBy(1, false), "ucd");
    EXPECT_EQ(chosenBy(2, false), "ld");
    // isOfVoicesAlone drops what is common to all voices: "ucd" shrinks to "u" and "ld" to "l".
    EXPECT_EQ(chosenBy(1, true), "u");
    EXPECT_EQ(chosenBy(2, true), "l");
}

// A new key stands at the end of bar 2. What is deleted behind the filter would go for everybody.
TEST_F(Filtering, NobodyTakesTheKeyOfTheNextBar) {
    for (const auto& stave : music_.Staves())
        stave->GetBarAt(2)->AddItem(std::make_shared<KeySignature>(2, true, kBarEnd));
    Enter(0, 2, MakeChord(0, {35, 39}, 1024));
    using Player = SelectionFilter::Player;
    // A chord is one entry whether a player takes one of its notes or both, so each row expects 1.
    const std::pair<Player, int> cases[] = {{Player::FirstOfTwo, 1},
                                            {Player::SecondOfTwo, 1},
                                            {Player::Top, 1},
                                            {Player::Second, 1},
                                            {Player::All, 1}};
    for (const auto& [player, left] : cases) {
        // The range reaches to the end of bar 2, where the key stands, but even for All one entry
        // is left.
        music_.GetSelectionList().SelectRange(SelectionRange(0, 2, kBarStart, 0, 2, kBarEnd),
                                              edit_);
        EXPECT_TRUE(FilterSelection(music_, {.player = player}, edit_));
        EXPECT_EQ(music_.GetSelectionList().GetNumEntries(), left) << static_cast<int>(player);
        // Selected anew because FilterSelection has narrowed the list. Here the key lies inside
        // the passage, so it stays for All and has to drop out for a single player.
        music_.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 3, kBarEnd),
                                              edit_);
        EXPECT_TRUE(FilterSelection(music_, {.player = player}, edit_));
        EXPECT_EQ(music_.GetSelectionList().ContainsType(edit_, TypeCode::KeySignature),
                  player == Player::All);
    }
}

TEST_F(Filtering, APlayerRestsWhereTheBarRestSaysSo) {
    // The bar rest stays in the bar, in front of this chord of voice 2.
    Enter(0, 1, MakeChord(0, {35}, 1024, 2));
    const ItemList& items = music_.GetStaveAt(0).GetBarAt(1)->Items();
    const auto chosenBy = [&](SelectionFilter::Player player) {
        std::string chosen;
        for (const Item* const item : items)
            if (!SelectionFilter{.player = player}.Choose(*item).IsEmpty())
                chosen += item->TypeId() == TypeCode::BarRest ? 'r' : 'n';
        return chosen;
    };
    EXPECT_EQ(chosenBy(SelectionFilter::Player::FirstOfTwo), "r");
    EXPECT_EQ(chosenBy(SelectionFilter::Player::SecondOfTwo), "n");
    // With the rest hidden the first player gets the chord as well. The hidden rest is still
    // chosen, hence "rn" and not "n".
    items.At(0)->SetHiddenEverywhere(true, BarEditContext(edit_, 1)); // both play the notes
    EXPECT_EQ(chosenBy(SelectionFilter::Player::FirstOfTwo), "rn");
}

} // namespace
