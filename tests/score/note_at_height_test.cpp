/*
 * Checks which note belongs to a height on the stave, and how typed notes are spelled. Heights
 * count from the middle line with 16 to a step, and the clef, key and transposition in force at
 * the place decide the note. The last test enters the same note twice, once with its spelling kept
 * and once without.
 */
#include "score/notes/note_at_height.h"

#include "score/edits/note_entry.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "support/score_sketch.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

TEST(NoteAtHeight, IsInTheKey) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "r/1");
    sketch.SetKey(1);
    const StaveState state = sketch.music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1);
    // 5 is less than half a step away from the middle line, so the note is still the one on the
    // line.
    EXPECT_EQ(u"B4", NoteAtHeight(state, 5)->PitchText(true));
    EXPECT_EQ(u"F#5", NoteAtHeight(state, 64)->PitchText(true)) << "the top line";
    // This is 125 steps up, where there is no note to return.
    EXPECT_FALSE(NoteAtHeight(state, 2000));
}

// In the middle of a bar, or for the next one.
TEST(NoteAtHeight, ObeysTheSignsAtTheVeryPlace) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/2 c5/2");
    sketch.Write(0, 2, 1, "r/1");
    Stave& stave = sketch.music.GetStaveAt(0);
    const auto add = [&](int16_t position, std::shared_ptr<Item> item) {
        item->StorePosition(position);
        stave.GetBarAt(1)->AddItem(std::move(item));
    };
    add(512, std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefBass)));
    add(512, std::make_shared<KeySignature>(-1));
    // Two steps and six quarter tones make a minor third from the written note up to the sounding
    // one, which is the one returned. In the bass clef the middle line is written D3 and gives F3;
    // G3 above it gives B flat.
    add(768, std::make_shared<Transposition>(TransposingInterval{2, 6}, TransposingInterval{}));
    // Standing at the end of bar 1, it counts from bar 2 on. The transposition still holds there,
    // so the written B4 gives D5.
    add(kBarEnd, std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefTreble)));
    constexpr int fourth = 48; // above the middle line
    const struct {
        int bar;
        int16_t position;
        const char16_t* middle;
        const char16_t* above;
    } cases[] = {{1, 256, u"B4", u"E5"},
                 {1, 512, u"D3", u"G3"},
                 {1, 768, u"F3", u"Bb3"}, // written in D, for a clarinet in E flat
                 {2, 0, u"D5", u"G5"}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.position);
        const StaveState state = stave.GetPartStateAtBar(PartSelection(), row.bar, row.position);
        EXPECT_EQ(row.middle, NoteAtHeight(state, 0)->PitchText(true));
        EXPECT_EQ(row.above, NoteAtHeight(state, fourth)->PitchText(true));
    }
}

TEST(NoteEntry, KeepsTheSpellingOfTypedNotes) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "r/1");
    constexpr int d5 = 43;
    NoteRest flat(0, 1, kWholeNote);
    // Two quarter tones below D, that is D flat.
    flat.BuildNotes().Insert(Note(d5, NaturalPitch(d5) - 2));
    Stave& stave = sketch.music.GetStaveAt(0);
    const EditContext edit;
    NoteEntry(sketch.music, stave, edit, NoteEntry::Spelling::AsGiven).InsertNoteRest(flat, 0);
    EXPECT_EQ("0 w Db5", BarText(*stave.GetBarAt(1)));
    // This replaces the note entered before. Without AsGiven the same pitch comes out as C sharp.
    NoteEntry(sketch.music, stave, edit).InsertNoteRest(flat, 0);
    EXPECT_EQ("0 w C#5", BarText(*stave.GetBarAt(1)));
}
