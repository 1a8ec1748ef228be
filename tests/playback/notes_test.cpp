/*
 * Writes short passages, renders them and compares the notes that sound by start, end, key and
 * velocity. Times are ticks of 256 to a quarter, counted along the bars as they are played, so a
 * bar of four quarters takes 1024. Most tests let NotesOf render the whole score; others pass an
 * order of bars to Render or drive the MIDIRenderer by hand. Ties, bar repeats, grace notes,
 * recorded lengths and words in the score each change what is heard without changing the written
 * notes.
 */
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "playback/played_score.h"
#include "score/bars/bar_rest.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"

#include <gtest/gtest.h>

namespace {

using Notes = std::vector<PlayedNote>;
constexpr int kVelocity = 76; // of the volume that scores begin with

} // namespace

TEST(PlayedNotes, ChordsSoundForTheirWrittenLengths) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c4+e4/4 r/4 {3:2 g4/4 a4/4 b4/4 }");
    // Three quarters share the 512 ticks of two, about 170.67 each. The bounds are 682 and 853,
    // cut down from 682.67 and 853.33, and the last note still ends at 1024; adding up lengths of
    // 170 would end at 1022.
    EXPECT_EQ(NotesOf(sketch.music), (Notes{{0, 256, 60, kVelocity},
                                            {0, 256, 64, kVelocity},
                                            {512, 682, 67, kVelocity},
                                            {682, 853, 69, kVelocity},
                                            {853, 1024, 71, kVelocity}}));
}

TEST(PlayedNotes, VoicesThatAreRecordedAnewAreSilent) {
    ScoreSketch sketch(2);
    sketch.Write(0, 1, 1, "c5/1");
    sketch.Write(0, 1, 2, "c4/1");
    sketch.Write(1, 1, 1, "c3/1");
    TracedBars traces(sketch.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(sketch.music, outputs, MIDIRenderer::Purpose::Playing);
    // Voice 1 of the first stave is silenced before rendering begins. Voice 2 on the same stave
    // and voice 1 on the other must still sound, so a silent voice is a pair of stave and voice.
    renderer.SetSilentVoices({{0, uint8_t{1}}});
    renderer.BeginRender({{.bar = 1}});
    renderer.PrepareStart(0, kBarStart, traces);
    renderer.RenderBar();
    EXPECT_EQ(NotesOf(renderer.GetPending(), 0), (Notes{{0, 1024, 60, kVelocity}}));
    EXPECT_EQ(NotesOf(renderer.GetPending(), 1), (Notes{{0, 1024, 48, kVelocity}}));
}

TEST(PlayedNotes, RecordedNotesSoundAsTheyAreWrittenAnew) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "c4/4 r/4 r/2");
    NoteRest& chord = *bar.FindNoteRestItem(0, 1);
    chord.BuildNotes()[0].SetLiveDuration(100);
    // With the flag set, the note ends after its 100 live ticks instead of the 256 of its written
    // quarter.
    chord.BuildNotes()[0].SetLiveFlag(Note::UseLiveDuration, true);
    EXPECT_EQ(NotesOf(sketch.music), (Notes{{0, 100, 60, kVelocity}}));
    // Giving the chord a new written length must also end the use of the live one, or the note
    // would still stop at 100.
    BarEditor(bar, sketch.music.GetMeter(1), EditContext())
        .SetDuration(chord, NoteValue::FromDuration(512));
    EXPECT_EQ(NotesOf(sketch.music), (Notes{{0, 512, 60, kVelocity}}));
}

TEST(PlayedNotes, TiedNotesAreOneNote) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c4/2 e4+g4/2~");
    sketch.Write(0, 2, 1, "e4+g4/4 c4/4~ r/2");
    // The tied chord starts at 512 and takes in the quarter after the barline: 512 + 512 + 256 =
    // 1280. Both of its keys are joined, each as one note.
    EXPECT_EQ(NotesOf(sketch.music), (Notes{{0, 512, 60, kVelocity},
                                            {512, 1280, 64, kVelocity},
                                            {512, 1280, 67, kVelocity},
                                            {1280, 1536, 60, kVelocity}})); // tied to nothing
}

TEST(PlayedNotes, TiesAreFollowedAsTheBarsArePlayed) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c4/1");
    sketch.Write(0, 2, 1, "c4/1~");
    sketch.Write(0, 3, 1, "e4/1");
    // The first time, bar 2 is followed by bar 1, whose c4 takes up the tie, so one note sounds
    // from 1024 to 3072. The second time bar 3 follows with e4, and the tied note ends with its
    // own bar at 4096.
    const auto events =
        Render(sketch.music, {{.bar = 1}, {.bar = 2}, {.bar = 1}, {.bar = 2}, {.bar = 3}});
    EXPECT_EQ(NotesOf(events), (Notes{{0, 1024, 60, kVelocity},
                                      {1024, 3072, 60, kVelocity},
                                      {3072, 4096, 60, kVelocity},
                                      {4096, 5120, 64, kVelocity}}));
}

TEST(PlayedNotes, TiesHoldOverARepeatWithinABar) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "r/2. c4/4");
    sketch.Write(0, 2, 1, "d4/2 c4/4~ c4/4");
    // The first entry breaks off at 768 in the middle of the tie, and the c4 at the end of bar 1
    // takes it up: 512 to 768 and on to 1024. The c4 written next in bar 2 is reached by a jump
    // and so starts as a new note.
    const auto events = Render(
        sketch.music, {{.bar = 2, .end = 768}, {.bar = 1, .start = 768}, {.bar = 2, .start = 768}});
    EXPECT_EQ(
        NotesOf(events),
        (Notes{{0, 512, 62, kVelocity}, {512, 1024, 60, kVelocity}, {1024, 1280, 60, kVelocity}}));
}

// Works on the first stave and changes nothing in a bar that holds no BarRest.
void SetBarRestSymbol(PlayedScore& score, int bar, int16_t symbol) {
    for (Item* const item : score.music.GetStaveAt(0).GetBarAt(bar)->Items())
        if (item->TypeId() == TypeCode::BarRest)
            static_cast<BarRest*>(item)->SetSymbol(symbol, BarEditContext(EditContext(), bar));
}

TEST(PlayedNotes, SignsForTwoAndFourBarsRepeatAsMany) {
    constexpr int16_t oneBar = 6, twoBars = 7, fourBars = 12;
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    score.Write(0, 2, 1, "d4/1");
    score.AddBars(9);
    for (const int bar : {3, 4})
        SetBarRestSymbol(score, bar, twoBars);
    for (const int bar : {5, 6, 7, 8})
        SetBarRestSymbol(score, bar, fourBars);
    SetBarRestSymbol(score, 9, oneBar);
    std::vector<int> keys;
    for (const PlayedNote& note : NotesOf(score.music))
        keys.push_back(note.key);
    // Signs can stand for bars that are signs themselves. Bar 7 looks four bars back to bar 3,
    // which looks two back to bar 1 and gives 60; bar 9 repeats bar 8, which leads through bar 4
    // to bar 2 and gives 62.
    EXPECT_EQ(keys, (std::vector{60, 62, 60, 62, 60, 62, 60, 62, 62}));
}

TEST(PlayedNotes, BarRepeatsPlayWhatTheyStandFor) {
    constexpr int16_t oneBar = 6;
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 d4/4 e4/2");
    score.AddBars(3);
    for (const int bar : {2, 3})
        SetBarRestSymbol(score, bar, oneBar);
    score.AddText(0, 3, 256, u"pp");
    const Notes notes = NotesOf(score.music);
    // The loop below and the checks after it index into the list, so a wrong count has to stop the
    // test here.
    ASSERT_EQ(notes.size(), 9U);
    for (size_t i = 3; i < notes.size(); ++i) {
        EXPECT_EQ(notes[i].start, notes[i - 3].start + 1024);
        EXPECT_EQ(notes[i].end, notes[i - 3].end + 1024);
        EXPECT_EQ(notes[i].key, notes[i - 3].key);
    }
    // The pitches come from bar 1 but the loudness from the place where they are played: the text
    // at 256 leaves the first note of bar 3 as it was and softens the second.
    EXPECT_EQ(notes[6].velocity, notes[0].velocity);
    EXPECT_LT(notes[7].velocity, notes[6].velocity);
}

TEST(PlayedNotes, GraceNotesTakeTheirTimeFromTheNoteBefore) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "c4/2 g:d4/8 g:e4/8 f4/2");
    sketch.Write(0, 2, 1, "g:d4/8 c4/1");
    const EditContext edit;
    const BarEditContext context(edit, 1);
    const std::vector<std::shared_ptr<Item>> items = bar.Items().Copy();
    // 32 units are 0.03 seconds, 12 ticks.
    items[1]->SetDx(-64, context);
    items[2]->SetDx(-32, context);
    sketch.music.GetStaveAt(0).GetBarAt(2)->Items().At(0)->SetDx(-32, context);
    // An offset to the left is a lead before the next main note: -32 gives 512 - 12 = 500, and -64
    // gives 512 - 25 = 487. The note before ends where the first grace note starts, even across a
    // barline, as f4 does at 1012.
    EXPECT_EQ(NotesOf(sketch.music), (Notes{{0, 487, 60, kVelocity},
                                            {487, 500, 62, kVelocity},
                                            {500, 512, 64, kVelocity},
                                            {512, 1012, 65, kVelocity},
                                            {1012, 1024, 62, kVelocity},
                                            {1024, 2048, 60, kVelocity}}));
}

TEST(PlayedNotes, GraceNotesLeaveHalfOfTheNoteBefore) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "r/2 c4/4 g:d4/8 g:e4/8 f4/4");
    Bar& next = sketch.Write(0, 2, 1, "g:d4/8 c4/1");
    const EditContext edit;
    bar.Items().At(2)->SetDx(-1024, BarEditContext(edit, 1)); // 384 ticks
    bar.Items().At(3)->SetDx(-512, BarEditContext(edit, 1));
    next.Items().At(0)->SetDx(-1024, BarEditContext(edit, 2));
    // The quarter before keeps 128 of its 256 ticks however far left the grace notes stand. The
    // two leads of 1024 and 512 shrink together into the other 128, so the second still starts
    // about halfway, at 705. In the next bar, f4 likewise gives up just half.
    EXPECT_EQ(NotesOf(sketch.music), (Notes{{512, 640, 60, kVelocity},
                                            {640, 705, 62, kVelocity},
                                            {705, 768, 64, kVelocity},
                                            {768, 896, 65, kVelocity},
                                            {896, 1024, 62, kVelocity},
                                            {1024, 2048, 60, kVelocity}}));
}

TEST(PlayedNotes, KeysThatATextTouchesAreLetGo) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    score.AddText(0, 1, 0, u"~N24,1 O24,1");
    // The text sounds key 24 with velocity 1 and releases it 2 ticks later, while the written c4
    // keeps its full length.
    EXPECT_EQ(NotesOf(score.music), (std::vector<PlayedNote>{{0, 2, 24, 1}, {0, 1024, 60, 76}}));
}

TEST(PlayedNotes, AnyStoredLengthOfShorteningCanBePlayed) {
    for (const float seconds : {-5.0F, 1e30F}) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, "c4/1");
        PlayingOptions& options = sketch.music.GetPlaybackData().options;
        options.SetMaxLengthAdjustment(seconds, EditContext());
        options.SetNormalNoteLength(50, EditContext());
        options.SetFineLengthInBeats(UINT32_MAX, EditContext());
        // A negative limit allows no shortening, so the note keeps its 1024 ticks although the
        // normal length is 50 percent. A huge limit doesn't hold the shortening back, and half of
        // the note remains, 512.
        EXPECT_EQ(NotesOf(sketch.music), (Notes{{0, seconds < 0 ? 1024 : 512, 60, kVelocity}}));
        // Even the largest stored number of beats must give a pause above zero.
        EXPECT_GT((PerformanceOrderEntry{.bar = 1, .endsPiece = true}.GetPause(sketch.music)), 0);
    }
}

TEST(PlayedNotes, SmallNotesSoundUnlessThePartsAloneShowThem) {
    PlayedScore score(2);
    score.Write(0, 1, 1, "c5/4 d5/4 e5/4 f5/4");
    const Bar& bar = score.Write(1, 1, 1, "c4/4 d4/4 e4/4 a4/4"); // meets the other player
    const BarEditContext context(EditContext(), 1);
    for (const int16_t position : {0, 256, 512})
        bar.FindNoteRestItem(position, 1)->SetCueNoteSize(true, context);
    bar.FindNoteRestItem(512, 1)->SetVisibility(ItemVisibility::PartsOnly, context);
    // Small size alone doesn't silence c4 and d4. The e4 at 512, key 64, is missing because it is
    // also shown in the parts only.
    EXPECT_EQ(KeysOf(score.music, 1), (std::vector<int>{60, 62, 69}));
}

TEST(PlayedNotes, StaccatoAsAWordHoldsUntilLegatoAndLeavesSlursAlone) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 d4/4 e4/4 f4/4");
    score.AddText(0, 1, 0, u"sempre stacc.");
    score.AddText(0, 1, 768, u"legato");
    const auto lengths = [&] {
        std::vector<int> lengths;
        for (const PlayedNote& note : NotesOf(score.music))
            lengths.push_back(note.end - note.start);
        return lengths;
    };
    EXPECT_EQ(lengths(), (std::vector<int>{128, 128, 128, 256}));
    score.AddLine(0, 1, 256, 256, StyleIds::LineStaffSlurUp);
    // The slur runs from the second note to the third. The word still halves the first note to
    // 128, but the second is now held for more than 200 of its 256 ticks.
    EXPECT_EQ(lengths()[0], 128);
    EXPECT_GT(lengths()[1], 200);
}
