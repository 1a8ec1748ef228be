/*
 * Tests the rules behind signatures: how keys are transposed and laid out, how clefs and
 * transpositions place notes, how long bars are and what barlines mean. Pitches count quarter
 * tones and steps count note names, so B in the middle of a treble stave is step 41 and pitch 142.
 * Keys are numbers of sharps, with flats negative. The Signatures fixture supplies a filled house
 * style and a stave state, to which the tests attach their clef, key and transposition.
 */
#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/options/music_options.h"
#include "score/repeat_marker.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_change.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"

#include <gtest/gtest.h>

namespace {

TEST(Keys, ReadTransposed) {
    // The interval goes from the written to the sounding note, so the key moves the other way: an
    // instrument sounding a whole tone lower, -4 and -1, reads C major as D major, two sharps.
    // Note that the chromatic part comes first here, whereas a TransposingInterval starts with the
    // diatonic one.
    const struct {
        int sharps, chromatic, diatonic;
        bool avoidSevens;
        int result;
        bool wraps;
    } cases[] = {
        {0, -4, -1, false, 2, false},  // clarinet in B flat
        {3, -14, -4, false, 4, false}, // horn in F
        {5, -4, -1, false, 7, false},  {5, -4, -1, true, -5, true}, {0, 4, 1, false, -2, false},
        {5, 2, 1, false, -2, true},    {-7, 4, 1, false, 3, true},  {0, 2, 0, false, -7, false},
        {0, 2, 0, true, 5, false},     {-4, 0, 0, true, -4, false},
    };
    for (const auto& row : cases) {
        const TransposedKey key =
            TransposeKey(row.sharps, row.chromatic, row.diatonic, row.avoidSevens);
        EXPECT_EQ(key.sharps, row.result) << row.sharps << ' ' << row.chromatic;
        EXPECT_EQ(key.wraps, row.wraps) << row.sharps << ' ' << row.chromatic;
    }
}

TEST(Keys, AccidentalsOfSteps) {
    // One hexadecimal digit for each step, C being the lowest: 8 is natural, A sharp and 6 flat.
    // Two sharps therefore change the digits of C and F.
    EXPECT_EQ(KeyAccidentalWord(0), 0x8888888u);
    EXPECT_EQ(KeyAccidentalWord(2), 0x888A88Au);
    EXPECT_EQ(KeyAccidentalWord(-1), 0x6888888u);
    // The second argument moves the digits up: the sharp of F goes from the fourth digit to the
    // fifth.
    EXPECT_EQ(KeyAccidentalWord(1, 1), 0x88A8888u);
    EXPECT_EQ(KeyAccidentalWord(-7, 3), 0x6666666u);
    EXPECT_EQ(GetKeyTonic(7).pitch, 2);
    // C flat counts as the C at the top of the octave, step 7 and not 0.
    EXPECT_EQ(GetKeyTonic(-7).step, 7);
}

class Signatures : public testing::Test {
protected:
    Signatures() {
        FillDefaultHouseStyle(music.GetHouseStyle());
        state.SetEngravingRules(&music.GetEngravingRules());
    }
    ClefStyle* Style(const StyleId& id) { return music.GetHouseStyle().ClefStyles().Find(id); }

    Music music;
    StaveState state{PartSelection(), nullptr};
};

std::vector<int> PositionsOf(const KeyChange& change) {
    std::vector<int> positions;
    for (const KeyChange::Sign& sign : change.signs)
        positions.push_back(sign.position);
    return positions;
}

TEST_F(Signatures, KeysStandInTheirConventionalPlaces) {
    const struct {
        const StyleId& clef;
        std::vector<int> sharps;
        std::vector<int> flats;
    } cases[] = {
        {StyleIds::ClefTreble, {4, 1, 5, 2, -1, 3, 0}, {0, 3, -1, 2, -2, 1, -3}},
        {StyleIds::ClefBass, {2, -1, 3, 0, -3, 1, -2}, {-2, 1, -3, 0, -4, -1, -5}},
        {StyleIds::ClefAlto, {3, 0, 4, 1, -2, 2, -1}, {-1, 2, -2, 1, -3, 0, -4}},
        {StyleIds::ClefTenor, {-2, 2, -1, 3, 0, 4, 1}, {1, 4, 0, 3, -1, 2, -2}},
    };
    for (const auto& row : cases) {
        const Clef clef(Style(row.clef));
        state.SetClef(&clef, 0);
        EXPECT_EQ(PositionsOf(LayOutKeyChange(state, 0, 7)), row.sharps);
        EXPECT_EQ(PositionsOf(LayOutKeyChange(state, 0, -7)), row.flats);
    }
}

TEST_F(Signatures, NaturalsCancelWhatTheNewKeyLacks) {
    const KeyChange fewer = LayOutKeyChange(state, 3, 1);
    // From three sharps to one, C and G are cancelled first, at 1 and 5, and then the remaining F
    // sharp follows at 4.
    EXPECT_EQ(PositionsOf(fewer), (std::vector{1, 5, 4}));
    EXPECT_EQ(fewer.width, 112);
    EXPECT_EQ(LayOutKeyChange(state, 3, 0).signs.size(), 3u);
    // Two naturals and three flats.
    EXPECT_EQ(LayOutKeyChange(state, 2, -3).signs.size(), 5u);
    EXPECT_EQ(LayOutKeyChange(state, 1, 3).signs.size(), 3u);
    EXPECT_TRUE(LayOutKeyChange(state, 0, 0).signs.empty());

    music.GetEngravingRules().SetCautionaryNaturals(false, EditContext());
    EXPECT_EQ(LayOutKeyChange(state, 3, 1).signs.size(), 1u);
    // Without cautionary naturals a change to no sharps or flats still shows them, as there would
    // be nothing else to see. The other changes show just the new key.
    EXPECT_EQ(LayOutKeyChange(state, 3, 0).signs.size(), 3u);
    EXPECT_EQ(LayOutKeyChange(state, 2, -3).signs.size(), 3u);
}

TEST_F(Signatures, NotesStandWhereClefAndTranspositionSay) {
    const Clef treble(Style(StyleIds::ClefTreble));
    state.SetClef(&treble, 0);
    const struct {
        int step;
        int position;
    } cases[] = {{35, -6}, {40, -1}, {41, 0}, {47, 6}, {49, 8}};
    // With this clef a position is the step less 41, so middle C, step 35, stands at 35 - 41 = -6.
    for (const auto& row : cases)
        EXPECT_EQ(state.GetNoteStavePosition(Note(row.step, 0)), row.position);

    // A clarinet in B flat reads what sounds a step lower.
    const Transposition clarinet({-1, -4}, {});
    state.SetTransposition(&clarinet);
    // Sounding A, step 40, is written as B on the middle line. Its natural pitch is that of the
    // written B, 142, less the whole tone of 4.
    EXPECT_EQ(state.GetNoteStavePosition(Note(40, 0)), 0);
    EXPECT_EQ(state.NaturalPitchOf(40), 142 - 4);
}

// Notes and accidentals follow a key that is respelled on its way to the player.
TEST_F(Signatures, RespelledKeysMoveTheirNotes) {
    const struct {
        int sharps;
        TransposingInterval interval;
        int displayed;
        int tonicStep; // of the sounding key
        int writtenStep;
        int tonicPitch;
    } cases[] = {
        {5, {-1, -4}, -5, 41, 43, 142}, // B major on a clarinet in B flat: D flat major
        {4, {2, 6}, -5, 37, 36, 128},   // E major on one in E flat: D flat major
        {-6, {-2, -6}, 3, 39, 40, 132}, // G flat major on one in A: A major
    };
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetAdjustTranspositionIfKeySigWraps(true, EditContext());
    rules.SetRespellRemoteKeysInTransposingScore(true, EditContext());
    for (const auto& row : cases) {
        const KeySignature key(row.sharps);
        const Transposition change(row.interval, {});
        state.SetKeySignature(&key);
        state.SetTransposition(&change);
        EXPECT_EQ(state.GetDisplaySharps(), row.displayed);
        // The shift leads from written to sounding steps, hence the subtraction.
        EXPECT_EQ(row.tonicStep - state.GetDiatonicShift(), row.writtenStep);
        EXPECT_EQ(state.GetTranspositionDiatonic(true), state.GetDiatonicShift());
        EXPECT_EQ(state.KeyPitchOf(row.tonicStep), row.tonicPitch);
    }
}

TEST_F(Signatures, AClefMadeInAPartLeavesTheOthersAlone) {
    ClefStyle* const bass = Style(StyleIds::ClefBass);
    ClefStyle* const tenor = Style(StyleIds::ClefTenor);
    const PartSelection part(5);
    const Clef old(bass, 256);
    Clef clef(tenor, 256, part);
    const MusicOptions& rules = music.GetEngravingRules();
    // Until it takes over what it replaces, the new clef exists in its own part and not in the
    // full score.
    EXPECT_FALSE(clef.IsEnabledInPart(PartSelection(), rules, 3));
    EXPECT_TRUE(clef.IsEnabledInPart(part, rules, 3));

    // From here one clef serves everywhere. The score and a part without a style of its own, here
    // 6, get the old bass clef, while part 5 keeps the tenor.
    clef.TakeOverReplaced(EditContext(), music, old, 3);
    EXPECT_TRUE(clef.IsEnabledInPart(PartSelection(), rules, 3));
    EXPECT_EQ(clef.GetClefStyle(PartSelection()), bass);
    EXPECT_EQ(clef.GetClefStyle(PartSelection(6)), bass);
    EXPECT_EQ(clef.GetClefStyle(part), tenor);
}

TEST(TimeSignature, GivesBarsTheirLength) {
    const struct {
        // A bar is top * 1024 / denominator long. In 6/8, 9/16 and 6/4 three units make a beat, so
        // 6/8 has beats of 3 * 128 = 384; 3/4 keeps its quarters.
        int top, denominator, bar, beat;
    } cases[] = {{4, 4, 1024, 256}, {3, 4, 768, 256},  {6, 8, 768, 384},  {5, 4, 1280, 256},
                 {2, 2, 1024, 512}, {9, 16, 576, 192}, {6, 4, 1536, 768}, {5, 8, 640, 128}};
    for (const auto& row : cases) {
        const TimeSignature time(row.top, row.denominator);
        EXPECT_EQ(time.GetBarLength(), row.bar);
        EXPECT_EQ(time.GetBeatLength(), row.beat) << row.top << '/' << row.denominator;
        EXPECT_EQ(time.GetDenominator(), row.denominator);
    }
    Meter meter;
    // Five eighths, 5 * 128 = 640. A length of 100 yields no meter, which is reported by the
    // return value.
    EXPECT_TRUE(MeterFromBarLength(640, meter));
    EXPECT_EQ(meter, (Meter{5, 8, {}}));
    EXPECT_FALSE(MeterFromBarLength(100, meter));
}

TEST(SpecialBarline, RepeatsShareAPlace) {
    const SpecialBarline end(BarlineType::EndRepeat, kBarStart);
    const SpecialBarline start(BarlineType::StartRepeat, kBarStart);
    // Both stand at the same position, so the sort key has to put the end of one repeat before the
    // start of the next.
    EXPECT_LT(end.SortKey(), start.SortKey());
    EXPECT_TRUE(end.CanShareBarWith(start));
    EXPECT_FALSE(end.CanShareBarWith(SpecialBarline(BarlineType::Double, kBarStart)));
}

TEST(SpecialBarline, ItsMeaningFollowsItsType) {
    SpecialBarline barline(BarlineType::Double);
    EXPECT_EQ(barline.GetRepeatMarker(), nullptr);
    // The marker follows the type: it appears with a repeat and goes again with a dotted line, so
    // a pointer to it should not be kept across a change.
    barline.SetBarlineType(BarlineType::EndRepeat, BarEditContext(EditContext(), 1));
    ASSERT_NE(barline.GetRepeatMarker(), nullptr);
    EXPECT_EQ(barline.GetRepeatMarker()->kind, 2);
    barline.SetBarlineType(BarlineType::Dotted, BarEditContext(EditContext(), 1));
    EXPECT_EQ(barline.GetRepeatMarker(), nullptr);
}

} // namespace
