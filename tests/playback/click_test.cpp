#include "playback/played_score.h"

#include "playback/playback_preferences.h"
#include "score/signatures/time_signature.h"

#include <gtest/gtest.h>

namespace {

// The clicks of the first bars, after so many bars of counting in: "0! 256 512 ..." with "!" for
// the accented ones and "," for those between the beats.
std::string ClicksOf(const PlayedScore& score, int countInBars, bool inBars) {
    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(WrittenOrder(score.music));
    renderer.SetClick(inBars);
    renderer.PrepareStart(1, kBarStart, traces, countInBars);
    for (; !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());
    std::string text;
    for (const PlayedNote& note : NotesOf(renderer.GetPending(), -1))
        text += std::to_string(note.start) + (note.key == 64        ? "! "
                                              : note.velocity < 100 ? ", "
                                                                    : " ");
    return text;
}

} // namespace

TEST(Click, FollowsTheMetre) {
    PlayedScore common;
    common.AddBars(1);
    EXPECT_EQ(ClicksOf(common, 0, true), "0! 256 512 768 ");
    EXPECT_EQ(ClicksOf(common, 1, false), "0! 256 512 768 ");
    EXPECT_EQ(ClicksOf(common, 0, false), "");

    PlayedScore compound(1, 6, 8);
    compound.AddBars(1);
    compound.music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(6, 8));
    EXPECT_EQ(ClicksOf(compound, 0, true), "0! 128, 256, 384 512, 640, ");
    GetPlaybackPreferences().clickOffbeats = false;
    EXPECT_EQ(ClicksOf(compound, 0, true), "0! 384 ");
    GetPlaybackPreferences().clickOffbeats = true;
}

TEST(Click, AnUpbeatHasTheLastBeatsOfItsBar) {
    PlayedScore score;
    score.music.AddBars(1, 1, kQuarterNote, EditContext());
    score.AddBars(2);
    EXPECT_EQ(ClicksOf(score, 0, true), "0 256! 512 768 1024 ");
    EXPECT_EQ(ClicksOf(score, 1, false), "0! 256 512 768 1024! 1280 1536 ");
}
