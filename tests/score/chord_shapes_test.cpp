/*
 * Tests the search for chord shapes on fretted instruments and the chord diagrams that use it.
 * FindChordShapes takes a chord, the pitches of the open strings and the widest stretch, and gives
 * a list of shapes with the preferred ones first. The first tests check shapes by their sound and
 * by the fingers they need. The later ones put diagrams into a small score and transpose, undo,
 * measure and finger them. Shapes are compared as text, with one fret for each string.
 */
#include "core/tree/tree_node.h"
#include "score/bars/bar.h"
#include "score/chords/chord_shape_generator.h"
#include "score/chords/chord_shape_search.h"
#include "score/chords/chord_type_table.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/stave_type.h"
#include "score/music_extras.h"
#include "score/painting/music_painter.h"
#include "score/undo/edit_history.h"
#include "support/real_texts.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>

namespace {

using Tuning = std::vector<uint8_t>;

// Pitches have two units to a semitone, so one fret adds 2. The strings go from the lowest to the
// highest.
const Tuning kGuitar = {80, 90, 100, 110, 118, 128};
const Tuning kBass = {56, 66, 76, 86};
constexpr int kSpan = 4;

// "x32010", as players write it.
std::string ToText(const FrameStringArray& strings, const Tuning& tuning) {
    std::string text;
    for (size_t i = 0; i < strings.size(); ++i) {
        // The fret is the distance from the open string: 96 on the string tuned to 90 is (96 - 90)
        // / 2 = 3. For a string that is not played the number is left unused.
        const int fret = (strings[i].chrom2 - tuning[i]) / 2;
        text += !strings[i].IsPlayed() ? "x"
                : fret < 10            ? std::to_string(fret)
                                       : "(" + std::to_string(fret) + ")";
    }
    return text;
}

// A finger holds one string, or several at one fret when no string between them sounds lower.
int CountFingers(const FrameStringArray& strings, const Tuning& tuning) {
    int fingers = 0;
    // The frets at which a barre is still held, while the loop goes from the first string to the
    // last.
    std::set<int> barred;
    for (size_t i = 0; i < strings.size(); ++i) {
        const int fret = strings[i].IsPlayed() ? (strings[i].chrom2 - tuning[i]) / 2 : -1;
        // A string that sounds at a lower fret ends the barres above it, and an open string ends
        // them all. A string that is not played has -1 and ends none.
        std::erase_if(barred, [&](int held) { return fret >= 0 && fret < held; });
        if (fret <= 0) continue;
        // The first string under a barre puts its fret into the set and counts as a finger;
        // further ones at that fret find it there and are free. In 133211 with the outer 1s under
        // a barre, that makes one finger for fret 1 and three for 3, 3 and 2.
        if (strings[i].fretState == FrameString::UnderBarre && !barred.insert(fret).second)
            continue;
        ++fingers;
    }
    return fingers;
}

TEST(ChordShapes, CanBePlayedAndSoundTheirChord) {
    for (const Tuning& tuning : {kGuitar, kBass}) {
        for (int id = 0; id < ChordTypeTable::GetCount(); ++id) {
            // One number for each of the twelve pitches; the five left out are the flat names of
            // the same sounds.
            for (const int root : {0, 1, 3, 4, 6, 7, 8, 10, 11, 13, 14, 16}) {
                const ChordName chord(root, id, root);
                const auto& shapes = FindChordShapes(chord, tuning, kSpan);
                if (tuning == kGuitar && root == 0) {
                    EXPECT_EQ(shapes.empty(), id == 76) << id; // thirteenth with flat fifth
                }
                for (const FrameStringArray& strings : shapes) {
                    const std::string text = ToText(strings, tuning) + " " + std::to_string(id);
                    uint32_t sounding = 0;
                    // Open strings do not count for the lowest fret. If all are open, 99 stays and
                    // the stretch comes out negative, which passes the check below.
                    int lowest = 99;
                    int highest = 0;
                    int bass = -1;
                    for (size_t i = 0; i < strings.size(); ++i) {
                        if (!strings[i].IsPlayed()) continue;
                        const int pitch = strings[i].chrom2;
                        if (bass < 0) bass = pitch;
                        // Each bit is a distance from the root, with 24 units to the octave. In C
                        // major an E of 128 gives 128 % 24 = 8, so bit 8. Adding 240, ten octaves,
                        // does not change the remainder.
                        sounding |= 1U << ((pitch - chord.GetRootPitchClass() + 240) % 24);
                        const int fret = (pitch - tuning[i]) / 2;
                        highest = std::max(highest, fret);
                        if (fret > 0) lowest = std::min(lowest, fret);
                    }
                    const uint32_t required = ChordTypeTable::GetRequired(id);
                    EXPECT_EQ(sounding & required, required) << text;
                    // Nothing may sound that is foreign to the chord, apart from the root, bit 0,
                    // which is let through even where the type does not list it.
                    EXPECT_EQ(sounding & ~ChordTypeTable::GetIntervals(id) & ~1U, 0U) << text;
                    EXPECT_EQ(bass % 24, chord.GetBassPitchClass()) << text;
                    EXPECT_LE(highest - lowest, kSpan) << text;
                    EXPECT_LE(CountFingers(strings, tuning), 4) << text;
                }
            }
        }
    }
}

// Its first string is not the lowest one, so chords need not begin with their root.
TEST(ChordShapes, OfTheUkuleleBeginWithAnyNote) {
    const Tuning ukulele = {134, 120, 128, 138};
    const struct {
        ChordName chord;
        const char* shape;
    } cases[] = {
        {{13, 1, 13}, "2000"}, // Am
        {{7, 0, 7}, "2010"},   // F
        {{0, 0, 0}, "0003"},
        {{10, 0, 10}, "0232"},
    };
    // The familiar shape has to be among those found, though not necessarily the first.
    for (const auto& each : cases)
        EXPECT_TRUE(std::ranges::any_of(
            FindChordShapes(each.chord, ukulele, kSpan),
            [&](const auto& strings) { return ToText(strings, ukulele) == each.shape; }))
            << each.shape;
}

// F sharp minor 7 over E is no A major.
TEST(ChordShapes, WithTheRootComeFirst) {
    const Tuning ukulele = {134, 120, 128, 138};
    // F#m7 is F#, A, C# and E, so a shape that leaves out the F# sounds as A major. Such shapes
    // may be offered, but after those that have the root.
    const struct {
        ChordName chord;
        const Tuning& tuning;
    } cases[] = {
        {ChordName(u"F#m7/E"_s), kGuitar},
        {ChordName(u"Am7/C"_s), kGuitar},
        {ChordName(u"Bm7"_s), ukulele},
        {ChordName(u"Fmaj7"_s), ukulele},
    };
    for (const auto& [chord, tuning] : cases) {
        const auto& shapes = FindChordShapes(chord, tuning, kSpan);
        // front() below needs at least one shape, so an empty list has to end the test here.
        ASSERT_FALSE(shapes.empty());
        const auto isRoot = [&, root = chord.GetRootPitchClass()](const FrameString& string) {
            return string.IsPlayed() && string.chrom2 % 24 == root;
        };
        const auto hasRoot = [&](const FrameStringArray& strings) {
            return std::ranges::any_of(strings, isRoot);
        };
        EXPECT_TRUE(hasRoot(shapes.front())) << ToText(shapes.front(), tuning);
        // Partitioned means that once a shape without the root appears, none with it may follow.
        EXPECT_TRUE(std::ranges::is_partitioned(shapes, hasRoot));
    }
}

class ChordDiagramTest : public testing::Test {
protected:
    ChordDiagramTest() {
        BuildEmptyScore(music, 1, 2);
        guitar = music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    }

    // Takes frets from the lowest string up, with -1 for a string that is left as it was. The bar
    // and the caller share the frame, so a test can go on changing it after it has been added.
    std::shared_ptr<GuitarFrame> Add(const WChar* name, std::initializer_list<int> frets) {
        auto frame =
            std::make_shared<GuitarFrame>(guitar, ChordName(String(name)), music.GetHouseStyle());
        int string = 0;
        for (const int fret : frets) {
            if (fret >= 0)
                frame->SetString(string, {static_cast<uint8_t>(kGuitar[string] + 2 * fret),
                                          FrameString::Played});
            // Strings that are skipped count too, or the frets after them would land one string
            // too low.
            ++string;
        }
        GetBar().AddItem(frame);
        return frame;
    }
    Bar& GetBar() { return *music.GetStaveAt(0).GetBarAt(1); }
    std::string Shape(const GuitarFrame& frame) { return ToText(frame.GetStrings(), kGuitar); }

    // Members are built in this order, so the texts are there before the constructor fills the
    // score, and they outlive it. The stave type belongs to the music's house style.
    const RealTexts texts;
    Music music;
    StaveType* guitar = nullptr;
};

TEST_F(ChordDiagramTest, TransposingFindsNewShapes) {
    const struct {
        const WChar* chord;
        std::initializer_list<int> frets;
        const WChar* transposed;
        const char* shape;
    } cases[] = {
        {u"C", {-1, 3, 2, 0, 1, 0}, u"D", "xx0232"},
        {u"Am7/G", {3, 0, 2, 0, 1, 0}, u"Bm7/A", "x00202"},
        {u"F", {1, 3, 3, 2, 1, 1}, u"G", "320003"},
    };
    for (const auto& each : cases) {
        const auto frame = Add(each.chord, each.frets);
        const std::string before = Shape(*frame);
        {
            const ScopedEdit edit(music, u"Transpose");
            // Up one step and 4 units, a whole tone. The shape is searched anew and not just
            // moved: the barre chord of F becomes the open 320003, not the same grip two frets
            // higher.
            frame->MoveVertically(1, 4, GetBar().Context(edit));
        }
        EXPECT_EQ(Shape(*frame), each.shape);
        EXPECT_EQ(frame->GetChordNameText(), String(each.transposed));
        // One undo has to bring back the frets and the name together.
        music.GetHistory().Undo();
        EXPECT_EQ(Shape(*frame), before);
        EXPECT_EQ(frame->GetChordNameText(), String(each.chord));
    }
}

TEST_F(ChordDiagramTest, TypedNamesKeepTheirWords) {
    const auto frame = Add(u"C7", {-1, 3, 2, 3, 1, 0});
    frame->SetCustomChordName(u"C7(funky)");
    // Only the root in the typed text is replaced; the words behind it stay.
    frame->MoveVertically(1, 4, BarEditContext(EditContext(), 1));
    EXPECT_EQ(frame->GetChordNameText(), String(u"D7(funky)"));
    EXPECT_TRUE(frame->HasCustomChordName());
    frame->SetCustomChordName(u"C/B"); // with a bass that its chord has not
    frame->MoveVertically(1, 4, BarEditContext(EditContext(), 1));
    // The typed bass moves by the same tone as the root, B to C sharp, although the chord itself
    // has no such bass.
    EXPECT_EQ(frame->GetChordNameText(), String(u"D/C#"));
}

// Nobody can play it, but its new name must not stand over the old shape.
TEST_F(ChordDiagramTest, ChordsWithoutShapeKeepTheirName) {
    const auto frame = Add(u"B", {-1, 2, 4, 4, 4, 2});
    // B with type 76, a semitone below the C13(b5) for which the first test finds no shape on a
    // guitar.
    frame->SetDescription(ChordName(16, 76, 16));
    frame->MoveVertically(1, 2, BarEditContext(EditContext(), 1));
    EXPECT_EQ(frame->GetChordNameText(), String(u"C13(b5)"));
    EXPECT_FALSE(frame->ToTreeNode()->GetBool(u"ShowFrame"));
    frame->SetDescription(ChordName(0, 0, 0));
    frame->MoveVertically(1, 4, BarEditContext(EditContext(), 1));
    // The grid was hidden for want of a shape and has to come back as soon as a chord has one
    // again.
    EXPECT_TRUE(frame->ToTreeNode()->GetBool(u"ShowFrame"));
}

TEST_F(ChordDiagramTest, GridsBeginWhereTheShapeIs) {
    constexpr int rows = 5;
    EXPECT_EQ(Add(u"C", {-1, 3, 2, 0, 1, 0})->GetFirstFret(rows), 1);
    // The highest fret, 5, still fits into five rows that begin at the nut, so the grid begins at
    // 1. In the next shape fret 7 does not fit, and it begins at the lowest fret, 5.
    EXPECT_EQ(Add(u"C", {-1, -1, -1, 5, 5, 3})->GetFirstFret(rows), 1);
    EXPECT_EQ(Add(u"A", {5, 7, 7, 6, 5, 5})->GetFirstFret(rows), 5);
    EXPECT_EQ(Add(u"E", {0, 0, 0, 0, 0, 0})->GetFirstFret(rows), 1);
    const auto moved = Add(u"C", {-1, 3, 5, 5, 5, 3});
    EXPECT_EQ(moved->GetFirstFret(rows), 1);
    moved->KeepLowestFret(2);
    EXPECT_EQ(moved->GetFirstFret(rows), 3);
}

TEST_F(ChordDiagramTest, NeighboursKnowOfTheNumberAtItsSideAndTheArchOverIt) {
    // Draws the frame at the origin while its ink is measured, so the edges of the box are
    // distances from that point, negative to the left.
    const auto measure = [&](const GuitarFrame& frame) {
        MusicPainter painter{PartSelection(), 0};
        painter.AttachMusic(&music);
        InkBox ink;
        const InkScope measuring(painter, &ink, InkScope::Use::Measure);
        frame.DrawFrame(painter, {0, 0});
        return ink.Get();
    };
    const auto frame = Add(u"A", {5, 7, 7, 6, 5, 5});
    frame->SetShown(false, true);
    const GuitarFrame::Reach reach = frame->GetReach(music, PartSelection());
    const PageRect ink = measure(*frame);
    EXPECT_GE(reach.left, -ink.left);
    EXPECT_NEAR(reach.right, ink.right, 1);
    // Both outer strings are at fret 5 and keep their pitch; only their state changes, which
    // brings the arch and raises the top of the ink.
    for (const int string : {0, 5})
        frame->SetString(string, {frame->GetStrings()[string].chrom2, FrameString::UnderBarre});
    EXPECT_GT(measure(*frame).top, ink.top);
}

TEST_F(ChordDiagramTest, FingeringsHaveOneCharacterAString) {
    const auto frame = Add(u"C", {-1, 3, 2, 0, 1, 0});
    EXPECT_TRUE(frame->HasNoFingerings());
    frame->SetFingerings(u"x3");
    // Short texts are filled up with dashes to six characters, and longer ones are cut off.
    EXPECT_EQ(frame->GetFingerings(), String(u"x3----"));
    frame->SetFingerings(u"x320101");
    EXPECT_EQ(frame->GetFingerings(), String(u"x32010"));
}

} // namespace
