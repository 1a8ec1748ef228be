/*
 * Deletes ranges of bars from a score of one stave and ten bars and checks what the signs in those
 * bars leave behind. The fixture puts signs down outside the history, deletes through the
 * selection and SelectionEditor as one undoable step, and reads the texts that are left as pairs
 * of bar number and words. Later bars move up when bars go, so expected numbers are those after
 * the deletion. The tests take players' signs, tempo, the heads of songs, signs for jumps and bar
 * numbers in turn.
 */
#include "score/edits/held_signs.h"

#include "score/bars/bar_editor.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/edits/selection_editor.h"
#include "score/playback/music_keyword.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/print_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using Category = MusicKeyword::Category;

// Ten bars with a semibreve each.
class HeldSignsTest : public testing::Test {
protected:
    // Every bar gets a note, because a sign that is held over needs a note to stand at. The
    // keywords come afterwards and give the texts of the cases their meaning by category.
    HeldSignsTest() {
        BuildEmptyScore(music, 1, 10);
        for (int bar = 1; bar <= 10; ++bar)
            BarEditor(*music.GetStaveAt(0).GetBarAt(bar), music.GetMeter(bar), building)
                .InsertNoteRest(MakeChord(0, {40}, kWholeNote));
        PlaybackData& playback = music.GetPlaybackData();
        // The list owns the new keyword. The plain pointer handed back serves to set the
        // instrument of the named patches, and it stays valid when the list grows, since the
        // keyword itself doesn't move.
        const auto add = [](KeywordList& words, const WChar* text, Category category) {
            words.push_back(std::make_unique<MusicKeyword>(text, category, true));
            return static_cast<MusicKeyword*>(words.back().get());
        };
        add(playback.staveKeywords, u"p", Category::Volume);
        add(playback.staveKeywords, u"f", Category::Volume);
        add(playback.staveKeywords, u"pizz", Category::NamedPatch)->instrument = u"Pizzicato";
        add(playback.staveKeywords, u"con sord", Category::NamedPatch)->instrument = u"Mute";
        add(playback.staveKeywords, u"arco", Category::Patch);
        add(playback.systemKeywords, u"rit", Category::Ritard);
        add(playback.systemKeywords, u"a tempo", Category::TempoChange);
    }

    // Bars count from 1, as they stand before the deletion.
    struct Sign {
        int bar;
        const WChar* text;
    };
    // A negative stave number means the system stave, which takes a SystemTextItem in place of a
    // Text. The style goes by its id and has to be in the house style of this score.
    void Write(int stave, const StyleId& style, const Sign& sign) {
        const StyledString text(sign.text, music.GetHouseStyle().TextStyles().Find(style));
        std::shared_ptr<Item> item = std::make_shared<Text>(0, text);
        if (stave < 0) item = std::make_shared<SystemTextItem>(0, text);
        ItemPlacer(music, building).Add(music.GetStave(stave), sign.bar, std::move(item));
    }
    // "3 p  6 f"
    String TextsOf(int stave) {
        // Texts of one bar come in the order in which the bar holds them, so the result also shows
        // which of two signs stands first.
        String texts;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            for (const Item* const item : music.GetStave(stave).GetBarAt(bar)->Items())
                if (item->IsText())
                    texts += (texts.IsEmpty() ? u""_s : u"  "_s) + String(bar) + u" " +
                             static_cast<const Text*>(item)->GetStyledString().GetPlainText(
                                 PartSelection());
        return texts;
    }
    // The range runs from the system stave down to stave 0 and from the start of the first bar to
    // the end of the last, so the bars themselves go. With isCut the signs are expected to leave
    // with the music. The edit lasts until the function returns, so one Undo takes back the whole
    // deletion.
    void Delete(int first, int last, bool isCut = false) {
        const ScopedEdit edit(music, u"Delete");
        music.GetSelectionList().SelectRange(
            SelectionRange(Music::kSystemStaveNumber, first, kBarStart, 0, last, kBarEnd), edit);
        SelectionEditor::Deletion options;
        options.isCut = isCut;
        SelectionEditor(music, edit).Delete(options);
    }
    struct Case {
        std::vector<Sign> signs;
        int first, last; // bars that go
        const WChar* left;
    };
    // All rows share one score. Each row therefore undoes its deletion, which is a check of its
    // own, and then takes its signs out again, or they would turn up in the next row.
    void Try(int stave, const StyleId& style, const std::vector<Case>& cases) {
        for (const Case& row : cases) {
            for (const Sign& sign : row.signs)
                Write(stave, style, sign);
            const String before = TextsOf(stave);
            Delete(row.first, row.last);
            EXPECT_EQ(TextsOf(stave), String(row.left)) << Utf8Buffer(TextRef(before)).Chars();
            music.GetHistory().Undo();
            EXPECT_EQ(TextsOf(stave), before);
            // RemoveItem changes the list that is being walked, hence the copy.
            for (int bar = 1; bar <= music.GetNumBars(); ++bar)
                for (const auto& item : music.GetStave(stave).GetBarAt(bar)->Items().Copy())
                    if (item->IsText()) item->GetBar()->RemoveItem(*item, building);
        }
    }

    // This context has no transaction. What is written with it stays when the history goes back a
    // step.
    const EditContext building;
    Music music;
};

TEST_F(HeldSignsTest, PlayersGoOnAsTheyWereTold) {
    // A sign is carried to the first bar after the gap only if it still holds there and nothing
    // says so already. With f in 1, p in 3 and f in 8, deleting 2 to 4 takes p to bar 2, while the
    // last f moves from 8 to 5. A following f makes the p needless, and so does an earlier p. An
    // arco stays if its pizz. stays, and goes if both are deleted.
    Try(0, StyleIds::TextStaffExpression,
        {{{{3, u"p"}}, 3, 3, u"3 p"},
         {{{3, u"p"}, {4, u"f"}}, 3, 3, u"3 f"},
         {{{1, u"p"}, {3, u"p"}}, 2, 3, u"1 p"},
         {{{1, u"f"}, {3, u"p"}, {8, u"f"}}, 2, 4, u"1 f  2 p  5 f"},
         {{{3, u"p"}, {4, u"cresc."}}, 3, 4, u""},
         {{{3, u"con sord."}, {4, u"pizz."}}, 3, 3, u"3 pizz.  3 con sord."},
         {{{1, u"pizz."}, {3, u"arco"}}, 3, 3, u"1 pizz.  3 arco"},
         {{{2, u"pizz."}, {3, u"arco"}}, 2, 3, u""}});
    // Bar 4 loses its note here. Once bar 3 is gone, the empty bar is number 3 and the p has to
    // pass over it to the note in bar 4.
    Write(0, StyleIds::TextStaffExpression, {3, u"p"});
    BarEditor(*music.GetStaveAt(0).GetBarAt(4), music.GetMeter(4), building)
        .ClearVoices(true, true, kAllVoices);
    Delete(3, 3);
    EXPECT_EQ(TextsOf(0), String(u"4 p")) << "at the next note";
    Delete(4, 4, true);
    EXPECT_EQ(TextsOf(0), String()) << "pasted elsewhere";
}

TEST_F(HeldSignsTest, TheTempoGoesOn) {
    // Only the last tempo in the deleted bars is carried on: Allegro replaces Lento at bar 1. An
    // "a tempo" is kept while the rit. before it remains, but goes together with it. A rit.
    // deleted alone isn't carried, so the Allegro of bar 1 simply goes on.
    Try(Music::kSystemStaveNumber, StyleIds::TextSystemTempo,
        {{{{1, u"Lento"}, {2, u"Allegro"}}, 1, 2, u"1 Allegro"},
         {{{1, u"Allegro"}, {3, u"Lento"}}, 3, 4, u"1 Allegro  3 Lento"},
         {{{1, u"Allegro"}, {3, u"rit."}, {4, u"a tempo"}}, 4, 4, u"1 Allegro  3 rit.  4 a tempo"},
         {{{1, u"Allegro"}, {3, u"rit."}, {4, u"a tempo"}}, 3, 4, u"1 Allegro"},
         {{{1, u"Allegro"}, {3, u"rit."}}, 3, 3, u"1 Allegro"}});
}

// Songs of an edition, bars 1 to 5 and 6 to 10.
TEST_F(HeldSignsTest, SongsKeepTheirHeads) {
    // The second song has a title, a bar number starting again at 1 and a time signature, all at
    // bar 6. The section end in bar 5 parts it from the first.
    constexpr int system = Music::kSystemStaveNumber;
    Write(system, StyleIds::TextSystemPageAlignedTitle, {1, u"One"});
    Write(system, StyleIds::TextSystemPageAlignedComposer, {1, u"Anon."});
    Write(system, StyleIds::TextSystemPageAlignedTitle, {6, u"Two"});
    music.GetScoreBar(5).SetSectionEnd(true, building);
    ItemPlacer(music, building).Add(music.GetSystemStave(), 6, std::make_shared<BarNumber>(1));
    Bar& start = *music.GetSystemStave().GetBarAt(6);
    const Item* const time = start.AddItem(std::make_shared<TimeSignature>(4, 4));
    const String before = TextsOf(system);
    Delete(6, 6);
    EXPECT_EQ(TextsOf(system), before);
    EXPECT_EQ(music.GetSystemStave().GetBarNumber(6), 1);
    // Comparing the bar of the same item shows that the time signature was moved and not replaced
    // by a copy.
    EXPECT_EQ(time->GetBar(), music.GetSystemStave().GetBarAt(6));
    // When a whole song goes, its heads go too and aren't pushed onto the next one. Deleting only
    // bar 1 below keeps both of them at the new first bar.
    Delete(1, 5);
    EXPECT_EQ(TextsOf(system), String(u"1 Two"));
    music.GetHistory().Undo();
    Delete(6, 8);
    EXPECT_EQ(TextsOf(system), before);
    Delete(1, 1);
    EXPECT_EQ(TextsOf(system), String(u"1 One  1 Anon.  5 Two"));
}

TEST_F(HeldSignsTest, JumpsStillFindTheirSigns) {
    const auto add = [&](int bar, const WChar* name) {
        const SymbolList& symbols = music.GetHouseStyle().Symbols();
        const auto found = std::ranges::find_if(
            symbols, [&](const auto& symbol) { return symbol->GetName().EqualsNoCase(name); });
        return ItemPlacer(music, building)
            .Add(music.GetSystemStave(), bar, std::make_shared<SystemSymbolItem>(found->get()));
    };
    const Item* const segno = add(3, u"Segno");
    const Item* const coda = add(4, u"Coda");
    Delete(3, 4);
    // Both signs land in the bar that was number 5 and is number 3 after the deletion.
    for (const Item* const sign : {segno, coda})
        EXPECT_EQ(sign->GetBar(), music.GetSystemStave().GetBarAt(3));
}

TEST_F(HeldSignsTest, TheBarBehindAnUpbeatKeepsItsNumber) {
    // The short bar put in at 6 counts as 0, so the bar behind it is 1. That number hangs on the
    // change in the upbeat. Unless it is held over, the bar would count on from bar 5.
    music.AddBars(6, 1, kQuarterNote, building);
    ItemPlacer(music, building).Add(music.GetSystemStave(), 6, std::make_shared<BarNumber>(0));
    ASSERT_EQ(music.GetSystemStave().GetBarNumber(7), 1);
    Delete(6, 6);
    EXPECT_EQ(music.GetSystemStave().GetBarNumber(6), 1);
}

} // namespace
