#include "playback/played_score.h"

#include "playback/render/stave_sounds.h"
#include "playback/states/traced_bars.h"
#include "score/edit_context.h"
#include "score/instruments/stave_channel.h"

#include <gtest/gtest.h>

TEST(StaveSounds, AreTheStavesOwnAndThoseOfItsTexts) {
    struct {
        const WChar* text;
        int bar, position;
        std::vector<int> programs;
    } const cases[] = {
        {u"dolce", 1, 0, {40}}, {u"~P45", 1, 0, {45}}, // its own is never heard
        {u"~P40", 1, 0, {40}},  {u"~P45", 1, 256, {40, 45}}, {u"~P45", 2, 0, {40, 45}},
    };
    for (const auto& each : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, "c5/1");
        score.Write(0, 2, 1, "c5/1");
        score.music.GetStaveAt(0).GetChannel().SetMIDIPatch({.program = 40}, EditContext());
        score.AddText(0, each.bar, each.position, each.text);
        TracedBars traces(score.music);
        traces.Update();
        const StaveOutputs outputs;
        const PerformanceOrder order(score.music, true);
        std::vector<int> programs;
        for (const MIDIPatch& sound : StaveSounds(score.music, outputs, order, traces).Find(0))
            programs.push_back(sound.program);
        EXPECT_EQ(programs, each.programs) << each.bar << ' ' << each.position;
    }
}
