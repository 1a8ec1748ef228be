/*
 * Checks the clicks, the tempo and the time code that a MIDIRenderer puts among its pending
 * events. The renderer is set up in a fixed order: BeginRender, then the click or time code
 * settings, then PrepareStart with traces that have been updated, and only then are bars rendered.
 * ClicksOf turns the result into text, in which a crotchet is 256 long.
 */
#include "playback/played_score.h"

#include "score/instruments/stave_channel.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"

#include <gtest/gtest.h>

namespace {

// The clicks of the first bars, after so many bars of counting in: "0! 256 512 ..." with "!" for
// the accented ones and "," for those between the beats.
std::string ClicksOf(const PlayedScore& score, int countInBars, bool inBars,
                     const ClickStyle& style = {}) {
    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(WrittenOrder(score.music));
    // Counting in clicks without this; it adds the clicks during the music itself.
    if (inBars) renderer.SetClick(style);
    renderer.PrepareStart(1, kBarStart, traces, countInBars);
    // The length that RenderBar returns moves the time on, so the next bar starts where this one
    // ended.
    for (; !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());
    std::string text;
    // The accent is known by its key 64 alone, whatever the velocity. Only for other keys does a
    // velocity below 100 mean a click between the beats.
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
    // In 6/8 the beats are dotted crotchets, at 0 and 384, and the quavers between them are 128
    // apart.
    EXPECT_EQ(ClicksOf(compound, 0, true), "0! 128, 256, 384 512, 640, ");
    EXPECT_EQ(ClicksOf(compound, 0, true, {.hasOffbeats = false}), "0! 384 ");
}

TEST(Click, AnUpbeatHasTheLastBeatsOfItsBar) {
    PlayedScore score;
    score.music.AddBars(1, 1, kQuarterNote, EditContext());
    score.AddBars(2);
    // The upbeat is a single crotchet, so its click is a last beat without accent, and the first
    // full bar starts at 256.
    EXPECT_EQ(ClicksOf(score, 0, true), "0 256! 512 768 1024 ");
    // Four clicks count a whole bar and three more fill the bar of the upbeat, which then enters
    // on the fourth beat, at 1792.
    EXPECT_EQ(ClicksOf(score, 1, false), "0! 256 512 768 1024! 1280 1536 ");
}

// A bar before a "q = 60" is not counted in the tempo of what came before it.
TEST(Click, CountsInAsFastAsTheMusicBegins) {
    PlayedScore score;
    score.AddSystemText(2, 0, u"q = 60");
    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(WrittenOrder(score.music));
    renderer.PrepareStart(2, kBarStart, traces, 1);
    // Finds the first tempo event, which has to stand before the counted bar: 60 crotchets a
    // minute are 1,000,000 microseconds each.
    const auto tempo =
        std::ranges::find(renderer.GetPending(), MetaType::Tempo, &MIDIEvent::metaType);
    ASSERT_NE(tempo, renderer.GetPending().end());
    EXPECT_EQ(tempo->time, 0);
    EXPECT_EQ(tempo->GetValue(), 1'000'000); // microseconds
}

TEST(Click, AScoreCanHaveSoundsOfItsOwn) {
    PlayedScore score;
    score.AddBars(1);
    ClickMIDIData& click = score.music.GetSystemStave().GetClick();
    // A sound is twice its key, so this is key 64, which ClicksOf marks with "!". Given to the
    // plain clicks, it turns the marks round.
    constexpr int accent = 2 * 64; // the usual one
    {
        // The block ends the edit before anything is played, and the single Undo below takes both
        // sounds back.
        const ScopedEdit edit(score.music, u"Sounds");
        click.SetAccentSound(2 * 70, edit);
        click.SetPlainSound(accent, edit);
    }
    EXPECT_EQ(ClicksOf(score, 0, true), "0 256! 512! 768! ");
    EXPECT_EQ(ClicksOf(score, 1, false), "0 256! 512! 768! ");
    score.music.GetHistory().Undo();
    EXPECT_EQ(ClicksOf(score, 0, true), "0! 256 512 768 ");
}

TEST(TimeCode, MarksTheFramesWhateverTheTempo) {
    PlayedScore score;
    score.AddBars(1);
    score.AddSystemText(1, 512, u"q = 50");
    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(WrittenOrder(score.music));
    constexpr int64_t quarterSecond = 25000;
    // Times are in 1/100000 of a second: a mark each quarter of a second, with the music starting
    // at 0.1.
    renderer.SetTimeCode(quarterSecond, 10000);
    renderer.PrepareStart(1, kBarStart, traces);
    renderer.RenderBar();
    std::vector<std::pair<int, int64_t>> frames;
    for (const MIDIEvent& event : renderer.GetPending())
        if (event.metaType == MetaType::TimeCode) frames.emplace_back(event.time, event.GetValue());
    // Two crotchets take 1.2 seconds, the others 2.4.
    ASSERT_EQ(frames.size(), 14U);
    // A crotchet first lasts 0.6 seconds, so 64 is 0.15 seconds, and 0.1 + 0.15 gives 0.25.
    EXPECT_EQ(frames[0], (std::pair<int, int64_t>(64, 25000)));
    // The mark at 1.5 seconds is 1.4 into the music: 1.2 up to 512, then 0.2 at 1.2 seconds a
    // crotchet, which is 42 more.
    EXPECT_EQ(frames[5], (std::pair<int, int64_t>(554, 150000)));
    EXPECT_EQ(frames[13], (std::pair<int, int64_t>(981, 350000)));
}
