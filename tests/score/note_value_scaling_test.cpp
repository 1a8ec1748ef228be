/*
 * Checks that halving or doubling the note values of some bars takes along what belongs to them:
 * time signatures, bar lengths, slurs and lyrics. The fixture fills bars 2 and 3, Scale changes
 * them in one undo step, and Times and Text give the outcome as strings to compare. A change that
 * is refused has to leave the score as it was.
 */
#include "score/edits/note_value_scaling.h"

#include "score/edits/item_placer.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/selection_editor_fixture.h"
#include "score/signatures/time_signature.h"
#include "score/undo/edit_history.h"

namespace {

// Four bars of 4/4; the second one holds a dotted note, a triplet and a syllable, and a slur goes
// on from there to the third.
class NoteValueScalingTest : public SelectionEditorTest {
protected:
    NoteValueScalingTest() {
        ItemPlacer(music, EditContext())
            .Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 4));
        // These notes take 384 + 128 + 256 = 768. The triplet made from the last one puts three
        // quarters in the time of two, from 512 to the end of the bar at 1024.
        Enter(2, {MakeChord(0, {35}, 384), MakeChord(384, {36}, 128), MakeChord(512, {37}, 256)});
        BarEditor(Bars(2), music.GetMeter(2), EditContext()).CreateTuplet(512, 1, 3, 2, 256);
        Enter(3, {MakeChord(0, {38}, 1024)});
        Bars(2).AddItem(slur);
        Bars(2).AddItem(syllable);
    }
    bool Scale(NoteValueScale scale, int first = 2, int last = 3) {
        return ScaleNoteValues(music, first, last, scale, ScopedEdit(music, u"Scale"));
    }
    // Gives the time signature and length of each bar, with a dash where no signature is written,
    // as in " 4/4:1024 -:512".
    std::string Times() {
        std::string times;
        for (int bar = 1; bar <= 4; ++bar) {
            const Item* const time = music.GetSystemStave().GetBarAt(bar)->FindItem(
                TypeCode::TimeSignature, kBarStart, kBarStart);
            // The search was for this type code, so the cast is right for whatever was found, and
            // a null stays null.
            const auto* const signature = static_cast<const TimeSignature*>(time);
            times += !signature ? " -"
                                : " " + std::to_string(signature->GetTop()) + "/" +
                                      std::to_string(signature->GetDenominator());
            times += ":" + std::to_string(music.GetBarLength(bar));
        }
        return times;
    }

    // From 384 on for 640, which ends at 1024, the start of bar 3.
    std::shared_ptr<Slur> slur = std::make_shared<Slur>(384, 1, 640);
    std::shared_ptr<LyricItem> syllable = std::make_shared<LyricItem>(384, StyledString(u"O"), 128);
};

TEST_F(NoteValueScalingTest, MusicAndTimeAreHalvedAndDoubledAgain) {
    const std::string written = Text(2);
    const std::string before = DumpScore(music);
    ASSERT_TRUE(Scale(NoteValueScale::Halve));
    // The 4/8 in bar 2 holds for bar 3 too. Bar 4 was not scaled and needs a 4/4 of its own, or
    // the 4/8 would go on there.
    EXPECT_EQ(Times(), " 4/4:1024 4/8:512 -:512 4/4:1024");
    // The dotted note lasts 384 / 2 = 192, where the next one begins. The comparison ends there,
    // ahead of the triplet.
    EXPECT_EQ(Text(2).substr(0, 12), "0 e. C4  192") << Text(2);
    EXPECT_EQ(Text(3), "0 h F4");
    // The sum of the bars before it: 1024 + 512 + 512.
    EXPECT_EQ(music.GetBarStartPosition(4), 2048);
    EXPECT_EQ(slur->GetDuration(), 320);
    EXPECT_EQ(syllable->Position(), 192);

    ASSERT_TRUE(Scale(NoteValueScale::Double));
    EXPECT_EQ(Text(2), written);
    EXPECT_EQ(slur->GetDuration(), 640);

    // Halving and doubling were a step each, and taking back both must restore the whole score,
    // not just what was compared above.
    music.GetHistory().Undo(2);
    EXPECT_EQ(DumpScore(music), before);
    EXPECT_EQ(music.GetBarStartPosition(4), 3072);
}

TEST_F(NoteValueScalingTest, NothingChangesWhereANoteWouldBeTooShort) {
    // Half of 2 would be 1, which is refused. Bar 2 could be halved by itself, but one such note
    // holds up the whole range.
    Enter(3, {MakeChord(0, {38}, 2)});
    const std::string before = DumpScore(music);
    EXPECT_FALSE(Scale(NoteValueScale::Halve));
    EXPECT_EQ(DumpScore(music), before);
}

} // namespace
