/*
 * Renders short scores with and without rubato and compares the played notes with the written
 * ones. Rubato may move a note a little, but it must not change the order of the notes, the time
 * of a glissando or the metronome's beats. The tests set the level through the score's options and
 * read the result back as a list of notes, so two renderings are compared index by index.
 */
#include "playback/played_score.h"

#include <gtest/gtest.h>

#include <cstdlib>

TEST(Rubato, MovesTheNotesAndKeepsTheBars) {
    PlayedScore score;
    constexpr int bars = 12;
    for (int bar = 1; bar <= bars; ++bar)
        score.Write(0, bar, 1,
                    bar % 2 ? "c4/8 d4/8 e4/8 g4/8 c5/8 e5/8 g5/8 c6/8"
                            : "c6/8 c6/8 g5/8 g5/8 e5/8 c5/8 d4/8 c4/8");
    const std::vector<PlayedNote> written = NotesOf(score.music);
    score.Options().SetRubatoLevel(5, EditContext());
    const std::vector<PlayedNote> played = NotesOf(score.music);
    // A second rendering must give the very same notes, so the shifts are repeatable and not drawn
    // anew each time.
    EXPECT_EQ(NotesOf(score.music), played);

    ASSERT_EQ(played.size(), written.size());
    int furthest = 0;
    for (size_t i = 0; i < played.size(); ++i) {
        const int moved = std::abs(played[i].start - written[i].start);
        furthest = std::max(furthest, moved);
        // An eighth is 128 ticks, so a note stays within half an eighth of its written place.
        EXPECT_LT(moved, 64) << i;
        EXPECT_GE(played[i].end, played[i].start + 2) << i;
        EXPECT_GE(played[i].start, i > 0 ? played[i - 1].start : -furthest) << i;
    }
    EXPECT_GT(furthest, 5);
}

TEST(Rubato, AGlissandoLeadsOverTheBarlineInItsTime) {
    PlayedScore score;
    score.Options().SetRubatoLevel(3, EditContext());
    score.Write(0, 1, 1, "e5/2. c4/4");
    score.Write(0, 1, 2, "c3/1"); // lasts to the barline
    score.Write(0, 2, 1, "e4/1");
    score.AddLine(0, 1, 768, kQuarterNote, StyleIds::LineStaffGlissWavy).StoreVoices(1);
    std::vector<int> starts;
    for (const PlayedNote& note : NotesOf(score.music))
        if (note.key >= 60 && note.key < 64) starts.push_back(note.start);
    // The wavy line starts at 768 and lasts 256 ticks. The four keys 60 to 63 share that time, 64
    // ticks each; e4 in the next bar is key 64 and is left out by the filter.
    EXPECT_EQ(starts, (std::vector<int>{768, 832, 896, 960}));
}

TEST(Rubato, TheMetronomeLeavesTheNotesAlone) {
    PlayedScore score;
    for (int bar = 1; bar <= 6; ++bar)
        score.Write(0, bar, 1, "c4/8 d4/8 e4/8 g4/8 c5/8 e5/8 g5/8 c6/8");
    score.Options().SetRubatoLevel(5, EditContext());
    const std::vector<PlayedNote> alone = NotesOf(score.music);

    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.SetClick({});
    renderer.BeginRender(WrittenOrder(score.music));
    for (renderer.PrepareStart(0, kBarStart, traces); !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());
    // The clicks come as notes of stave -1, so the stave's own notes must equal those rendered
    // without a click.
    EXPECT_EQ(NotesOf(renderer.GetPending()), alone);
    for (const PlayedNote& click : NotesOf(renderer.GetPending(), -1))
        EXPECT_EQ(click.start % kQuarterNote, 0);
}
