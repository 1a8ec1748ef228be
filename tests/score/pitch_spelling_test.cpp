/*
 * Builds one-stave scores, takes the stave state at a bar and types notes by letter into it
 * through PlaceTypedNote. The result depends on that state's key, transposition and accidentals in
 * force, and on a reference pitch in quarter tones, from which the nearest octave is chosen.
 * SpellPitch is checked as the way back from pitch to staff position.
 */
#include "score/notes/pitch_spelling.h"

#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/options/music_options.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

// In E major, an alto saxophone reads D flat instead of C sharp.
TEST(PitchSpelling, NotesStandWhereTheRespelledKeyHasThem) {
    const EditContext building;
    Music music;
    BuildEmptyScore(music, 1, 1);
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetTransposingScore(true, building);
    rules.SetRespellRemoteKeysInTransposingScore(true, building);
    rules.SetAdjustTranspositionIfKeySigWraps(true, building);
    Stave& stave = music.GetStaveAt(0);
    stave.GetBarAt(0)->AddItem(
        std::make_shared<Transposition>(TransposingInterval{-5, -18}, TransposingInterval{}));
    // The transposition went straight into the bar, so the states are invalidated by hand before
    // the key is placed and read.
    stave.InvalidateStates(0);
    ItemPlacer(music, building).Add(stave, 1, std::make_shared<KeySignature>(4, true, 0));
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), 1, 0);
    // Four sharps written a major sixth higher would make seven, which is respelled as five flats.
    ASSERT_EQ(state.GetDisplaySharps(), -5);

    constexpr int middle = 120; // quarter tones
    for (int letter = 0; letter < kStepsInOctave; ++letter) {
        const Note note = PlaceTypedNote(state, letter, middle);
        EXPECT_EQ((note.Diat() - state.GetDiatonicShift()) % kStepsInOctave, letter);
        EXPECT_EQ(note.Chrom2(), state.KeyPitchOf(note.Diat())) << letter;
        EXPECT_EQ(SpellPitch(state, note.Chrom2()), note.Diat()) << letter;
    }
}

TEST(PitchSpelling, OfTwoNotesThatAreEquallyNearTheLowerOneIsTyped) {
    Music music;
    BuildEmptyScore(music, 1, 1);
    const StaveState& state = music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1, 0);
    constexpr int f = 3;
    constexpr int b = 6;
    // F is 130, and the B's around it are 118 and 142, both 12 quarter tones away.
    EXPECT_EQ(PlaceTypedNote(state, b, 130).Chrom2(), 118); // after F, six semitones away
    EXPECT_EQ(PlaceTypedNote(state, f, 118).Chrom2(), 106);
    StaveState withFlat = state;
    // Position 41 is the B above, lowered by two quarter tones from 142 to 140, so it is 10 away
    // instead of 12.
    withFlat.SetInForce(41, -2);
    EXPECT_EQ(PlaceTypedNote(withFlat, b, 130).Chrom2(), 140) << "the B flat of the bar is nearer";
}
