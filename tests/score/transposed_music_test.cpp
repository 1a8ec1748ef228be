/*
 * Transposes selected passages, switches a score between sounding and written pitch, and checks
 * what becomes of notes, chord symbols, key signatures and slashes. The usual path is to place
 * items directly, select a range inside a ScopedEdit, hand it to SelectionEditor, and read the
 * result from the item or from the stave states. Intervals are pairs of steps and quarter tones,
 * so a whole tone is 1 and 4. Keys are counted in sharps, with flats negative; a whole tone up
 * adds 2.
 */
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/edits/transposing_score.h"
#include "score/housestyle/stave_type.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/selection_editor_fixture.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/shown_key_change.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

using TransposedMusicTest = SelectionEditorTest;

TEST_F(TransposedMusicTest, ChordSymbolsAreTransposedWithTheMusic) {
    const auto symbol = std::make_shared<::Text>(
        0, StyledString(u"Em7/B", music.GetHouseStyle().TextStyles().Find(
                                      StyleIds::TextStaffSpaceChordsymbol)));
    Bars(1).AddItem(symbol);
    // Steps move the letter, quarter tones the pitch: 1 and 4 take E to F# and B to C#, so the
    // bass behind the slash moves with the root.
    const auto transpose = [&](int steps, int quarterTones, ChordEditor::Spelling spelling) {
        const ScopedEdit edit(music, u"Transpose", 1); // as in a part
        Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
        SelectionEditor(music, edit)
            .Transpose({.steps = steps, .quarterTones = quarterTones, .spelling = spelling});
        return symbol->GetStyledString().GetText();
    };
    EXPECT_EQ(transpose(1, 4, ChordEditor::Spelling::Chromatic), String(u"F#m7/C#"));
    EXPECT_EQ(transpose(-1, -4, ChordEditor::Spelling::Chromatic), String(u"Em7/B"));
    // Within the key one step is enough and the quarter tones stay 0: E goes to F and B to C,
    // while "m7" is left as it is.
    EXPECT_EQ(transpose(1, 0, ChordEditor::Spelling::WithinKey), String(u"Fm7/C"));
}

// A flat major down a major third is E major, not F flat major.
TEST_F(TransposedMusicTest, NotesAndChordsAreNamedAsTheirKeyIs) {
    // A major third down takes 4 from the key: -4 - 4 = -8, and adding 12 gives the 4 sharps of E
    // major. On the way back 4 + 4 = 8 sharps become 4 flats again.
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(-4, true, 0));
    Enter(1, {MakeChord(0, {40, 42}, 1024)}); // A flat and C
    // Pitch 40 is an A, and its flat lies a semitone, or 2 quarter tones, below the natural. The C
    // at 42 needs no sign.
    Bars(1).FindNoteRestAt(0, 1)->BuildNotes()[0].SetPitch(40, NaturalPitch(40) - 2, true);
    const auto symbol =
        std::make_shared<::Text>(0, StyledString(u"Eb7", music.GetHouseStyle().TextStyles().Find(
                                                             StyleIds::TextStaffSpaceChordsymbol)));
    Bars(1).AddItem(symbol);
    const std::string before = Text(1);
    const auto transpose = [&](int direction) {
        const ScopedEdit edit(music, u"Transpose");
        Selected().SelectRange(SelectionRange(-1, 1, kBarStart, 1, 4, kBarEnd), edit);
        SelectionEditor(music, edit)
            .Transpose({.steps = 2 * direction, .quarterTones = 8 * direction});
    };
    transpose(-1);
    EXPECT_EQ(Text(1), "0 Text  0 w E4 G#4");
    // Moved by the letter, Eb7 would become Cb7 here, and B7 would become D#7 on the way back. The
    // symbol has to follow the key's change of name as the notes do.
    EXPECT_EQ(symbol->GetStyledString().GetText(), String(u"B7"));
    transpose(1);
    EXPECT_EQ(Text(1), before);
    EXPECT_EQ(symbol->GetStyledString().GetText(), String(u"Eb7"));
}

// The bars don't say again in which key the music before them is, be it a song of its own.
TEST_F(TransposedMusicTest, APassageWithoutASignatureGetsTheNewOne) {
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(-1, true, 0));
    const auto transpose = [&](int firstBar) {
        const ScopedEdit edit(music, u"Transpose");
        Selected().SelectRange(SelectionRange(-1, firstBar, kBarStart, 1, 4, kBarEnd), edit);
        SelectionEditor(music, edit).Transpose({.steps = 1, .quarterTones = 4});
    };
    const auto sharpsAt = [&](int bar) {
        const StaveState& state = music.GetStaveAt(1).GetPartStateAtBar(PartSelection(), bar, 0);
        return state.GetKeySignature()->GetSharps(PartSelection());
    };
    // Bar 3 has no signature of its own, so the key has to change there: -1 + 2 = 1 sharp, while
    // bar 2 keeps its flat.
    transpose(3);
    EXPECT_EQ(sharpsAt(2), -1);
    EXPECT_EQ(sharpsAt(3), 1);
    // Without this the second run would start from 1 sharp and end at 3.
    music.GetHistory().Undo();
    music.GetScoreBar(2).SetSectionEnd(true, EditContext());
    music.GetSystemStave().GetBarAt(3)->AddItem(std::make_shared<SystemTextItem>(
        0, StyledString(u"Second Song", music.GetHouseStyle().TextStyles().Find(
                                            StyleIds::TextSystemPageAlignedTitle))));
    transpose(3);
    EXPECT_EQ(sharpsAt(2), -1);
    EXPECT_EQ(sharpsAt(3), 1);
    music.GetHistory().Undo();
    EXPECT_EQ(sharpsAt(3), -1);
}

// A passage that ends before the music does needs the old key restored in bar 4. This is tried
// with the passage beginning a bar after the signature and then right on it.
TEST_F(TransposedMusicTest, TheOldKeyComesBackBehindATransposedPassage) {
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 2, std::make_shared<KeySignature>(-1, true, 0));
    const auto sharpsAt = [&](int bar) {
        const StaveState& state = music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), bar, 0);
        return state.GetKeySignature()->GetSharps(PartSelection());
    };
    const auto transpose = [&](int firstBar) {
        const ScopedEdit edit(music, u"Transpose");
        Selected().SelectRange(SelectionRange(-1, firstBar, kBarStart, 1, 3, kBarEnd), edit);
        SelectionEditor(music, edit).Transpose({.steps = 1, .quarterTones = 4});
    };
    transpose(3);
    EXPECT_EQ(sharpsAt(2), -1);
    EXPECT_EQ(sharpsAt(3), 1);
    EXPECT_EQ(sharpsAt(4), -1);
    music.GetHistory().Undo();
    transpose(2);
    EXPECT_EQ(sharpsAt(2), 1);
    EXPECT_EQ(sharpsAt(3), 1);
    EXPECT_EQ(sharpsAt(4), -1);
    // These bars come right before the key changes in bars 2 and 4, and neither change is to leave
    // a special barline there.
    for (const int bar : {1, 3})
        EXPECT_FALSE(music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::SpecialBarline,
                                                                    kBarStart, kBarEnd));
}

// The edit is made in a part that holds only stave 0. The range reaches to stave 1, but that stave
// isn't in the part and keeps its 1 sharp. Stave 0 gets 1 + 2 = 3, in the full score too.
TEST_F(TransposedMusicTest, APlayersKeyGoesWithTheNotesInAllParts) {
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(1, true, 0));
    MusicParts& parts = music.GetParts();
    const int32_t part = parts.Add({&music.GetStaveAt(0)}, EditContext());
    {
        const ScopedEdit edit(music, u"Transpose", part);
        Selected().SelectRange(SelectionRange(-1, 1, kBarStart, 1, 4, kBarEnd), edit);
        SelectionEditor(music, edit).Transpose({.steps = 1, .quarterTones = 4});
    }
    const auto sharpsOf = [&](int stave, int32_t shown) {
        const StaveState& state =
            music.GetStaveAt(stave).GetPartStateAtBar(PartSelection(shown), 1, 0);
        return state.GetKeySignature()->GetSharps(PartSelection(shown));
    };
    EXPECT_EQ(sharpsOf(0, part), 3);
    EXPECT_EQ(sharpsOf(0, kFullScore), 3);
    EXPECT_EQ(sharpsOf(1, kFullScore), 1);
}

TEST_F(TransposedMusicTest, DrumsStayWhenAllMusicIsTransposed) {
    for (const auto& type : music.GetHouseStyle().StaveTypes())
        if (type->Category == StaveType::Percussion)
            music.GetStaveAt(1).SetInitialStaveType(type.get());
    // Both staves get the same C5, so the different results come from the stave type: D5 on stave
    // 0, C5 on the percussion stave.
    Enter(1, {MakeChord(0, {42}, 1024)});
    BarEditor(Bars(1, 1), music.GetMeter(1), EditContext())
        .InsertNoteRest(MakeChord(0, {42}, 1024));
    const ScopedEdit edit(music, u"Transpose");
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 1, 4, kBarEnd), edit);
    SelectionEditor(music, edit).Transpose({.steps = 1, .quarterTones = 4});
    EXPECT_EQ("0 w D5", Text(1));
    EXPECT_EQ("0 w C5", Text(1, 1));
}

// Written for an instrument that sounds a tone lower.
TEST_F(TransposedMusicTest, ChordSymbolsSayWhatSoundsAtConcertPitch) {
    Bars(0).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(-3, true, 0));
    // Turns the transposing score on first, since the call before may have left it off, so that
    // the symbol's text counts as written pitch. Switching off takes it a tone down; with
    // isTransposing it goes up again and has to read as it did at first.
    const auto show = [&](bool isTransposing, const WChar* text) {
        SetTransposingScore(music, true, ScopedEdit(music, u"Transposing Score"));
        const auto symbol = std::make_shared<::Text>(
            0, StyledString(text, music.GetHouseStyle().TextStyles().Find(
                                      StyleIds::TextStaffSpaceChordsymbol)));
        Bars(2).AddItem(symbol);
        SetTransposingScore(music, false, ScopedEdit(music, u"Transposing Score"));
        if (isTransposing)
            SetTransposingScore(music, true, ScopedEdit(music, u"Transposing Score"));
        return symbol->GetStyledString().GetText();
    };
    EXPECT_EQ(show(false, u"F7/A"), String(u"Eb7/G"));
    EXPECT_EQ(show(false, u"Db9/Ab"), String(u"Cb9/Gb"));
    // These go down a tone and up again, so a spelling lost at concert pitch would show here.
    for (const WChar* chord : {u"F7/A", u"Db9/Ab", u"F#dim7", u"F#m7b5", u"Gb7", u"Bbmaj7"})
        EXPECT_EQ(show(true, chord), String(chord));
}

// A slash on the middle line stays there, in the parts too.
TEST_F(TransposedMusicTest, SlashesKeepTheirPlaceInEveryView) {
    Bars(0).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
    // The sounding A4 is written as B4, on the middle line in the treble clef, so the place is 0
    // from the start.
    const auto slash = MakeChord(0, {40}, 1024); // written a step higher
    slash->BuildNotes()[0].SetNoteStyle(3);
    Enter(1, {slash});
    const auto place = [&](int32_t part) {
        const NoteRest& chord = *Bars(1).FindNoteRestAt(0, 1);
        return GetStateAt(chord, PartSelection(part)).GetStavePositionInScore(chord.Notes()[0]);
    };
    const EditContext building;
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, building);
    EXPECT_EQ(place(kFullScore), 0);
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), building);
    // Seven steps down would put an ordinary note an octave lower, 7 places away; the slash stays
    // at 0.
    SelectionEditor(music, building).MoveNotesBySteps(-7); // with the notes around it
    EXPECT_EQ(place(kFullScore), 0);
    // At concert pitch an ordinary A4 would lie one place below the middle line.
    SetTransposingScore(music, false, ScopedEdit(music, u"Transposing Score"));
    EXPECT_EQ(place(kFullScore), 0);
    EXPECT_EQ(place(part), 0);
    ItemPlacer(music, building)
        .Add(music.GetStaveAt(0), 1,
             std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)));
    EXPECT_EQ(place(kFullScore), 0);
    EXPECT_EQ(place(part), 0);
}

// From D to E major: an alto saxophone reads B, then D flat instead of C sharp.
TEST_F(TransposedMusicTest, ChordSymbolsAreSpelledAsTheKeyOfTheirPlayer) {
    // Written keys have 3 more sharps than sounding ones here: the 2 of D major give 5, B major.
    // The 4 of E major would give 7, C sharp major, which becomes D flat major with 5 flats (7 -
    // 12 = -5). So B7 turns into Db7.
    const EditContext building;
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetTransposingScore(true, building);
    rules.SetRespellRemoteKeysInTransposingScore(true, building);
    rules.SetAdjustTranspositionIfKeySigWraps(true, building);
    Bars(0).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-5, -18}, TransposingInterval{}));
    // The transposition went straight into bar 0, so the stave's states from there on are
    // invalidated before the key is placed.
    music.GetStaveAt(0).InvalidateStates(0);
    ItemPlacer(music, building)
        .Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(2, true, 0));
    const auto symbol =
        std::make_shared<::Text>(0, StyledString(u"B7", music.GetHouseStyle().TextStyles().Find(
                                                            StyleIds::TextStaffSpaceChordsymbol)));
    Bars(1).AddItem(symbol);
    const auto transpose = [&](int direction) {
        const ScopedEdit edit(music, u"Transpose");
        Selected().SelectRange(SelectionRange(-1, 1, kBarStart, 1, 4, kBarEnd), edit);
        SelectionEditor(music, edit).Transpose({.steps = direction, .quarterTones = 4 * direction});
        return symbol->GetStyledString().GetText();
    };
    EXPECT_EQ(transpose(1), String(u"Db7"));
    EXPECT_EQ(transpose(-1), String(u"B7"));
}

// What sounds goes up for everybody.
TEST_F(TransposedMusicTest, AKeyThatOnlyAPartHasMovesWithItsNotes) {
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, EditContext());
    ItemPlacer(music, EditContext(part))
        .Add(music.GetStaveAt(0), 2,
             std::make_shared<KeySignature>(1, true, int16_t{0}, false, PartSelection(part)));
    // A view may have no key signature at all; the null pointer then counts as 0 signs.
    const auto sharpsAt = [&](int bar, int32_t view) {
        const StaveState& state =
            music.GetStaveAt(0).GetPartStateAtBar(PartSelection(view), bar, 0);
        const KeySignature* const key = state.GetKeySignature();
        return key ? key->GetSharps(PartSelection(view)) : 0;
    };
    const ScopedEdit edit(music, u"Transpose", part);
    Selected().SelectRange(SelectionRange(0, 2, kBarStart, 0, 3, kBarEnd), edit);
    SelectionEditor(music, edit).Transpose({.steps = 1, .quarterTones = 4});
    // The passage gets 1 + 2 = 3 sharps in the part, and bar 4 behind it has 1 again. The full
    // score still counts 0.
    EXPECT_EQ(sharpsAt(2, part), 3);
    EXPECT_EQ(sharpsAt(4, part), 1);
    EXPECT_EQ(sharpsAt(2, kFullScore), 0);
}

// Keys have more signs then, or fewer.
TEST_F(TransposedMusicTest, TheTransposingScoreMakesRoomForItsKeys) {
    // The transposition begins in bar 2, so bar 1 looks the same in both modes and needn't be
    // spaced again. Bar 3 has to be listed exactly once.
    Bars(2).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
    const ScopedEdit edit(music, u"Transposing Score");
    SetTransposingScore(music, false, edit);
    const std::vector<int>& respaced = edit.Changes().RespacedBars();
    EXPECT_EQ(std::ranges::count(respaced, 1), 0);
    EXPECT_EQ(std::ranges::count(respaced, 3), 1);
}

// From a flute in D to a clarinet in A, which sounds in A and reads C: D to C, and nothing between.
TEST_F(TransposedMusicTest, AKeyAndATranspositionThatBeginTogetherAreOneChange) {
    const EditContext building;
    SetTransposingScore(music, true, building);
    Bars(0).AddItem(std::make_shared<KeySignature>(2, true, kBarStart, true), true);
    Bars(1).AddItem(std::make_shared<KeySignature>(3, true, kBarEnd, true));
    // The instrument sounds a minor third (2 steps, 6 quarter tones) lower than written, which
    // takes 3 from the written key: 3 sharps that sound are read as 0.
    Bars(1).AddItem(std::make_shared<Transposition>(TransposingInterval{-2, -6},
                                                    TransposingInterval{}, kBarEnd));
    Stave& stave = music.GetStaveAt(0);
    stave.InvalidateStates(0);
    std::string found;
    // Both items are asked, each with the state just before it, and any change found is added to
    // the string. A single entry shows that the other item stayed silent; a stop on the way, such
    // as "2 to 3", would appear as well.
    for (const Item* const item : Bars(1).Items()) {
        if (item->TypeId() != TypeCode::KeySignature && item->TypeId() != TypeCode::Transposition)
            continue;
        const auto change =
            FindShownKeyChange(*item, stave.GetPartStateBefore(PartSelection(), 1, *item));
        if (change)
            found += std::to_string(change->oldSharps) + " to " +
                     std::to_string(change->newSharps) + " ";
    }
    EXPECT_EQ(found, "2 to 0 ");
}

} // namespace
