/*
 * Checks how the mute and solo buttons of staves and click act on each other, which staves are
 * linked by their channel, and how pan maps to a controller value. Silence caused by another's
 * solo is asked for separately from a stave's own mute mode, so the tests look at both. The
 * fixture gives every test a fresh score, but the click's setting also reaches scores made later.
 */
#include "playback/player/stave_mix.h"
#include "score/edit_context.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class StaveMixTest : public testing::Test {
protected:
    StaveMixTest() { BuildEmptyScore(music, 3, 1); }
    StaveChannel& Channel(int stave) { return GetMixChannel(music, stave); }
    bool IsSilent(int stave) { return IsSilencedBySolo(music, Channel(stave)); }

    Music music;
    const EditContext edit;
};

TEST_F(StaveMixTest, TheOthersAreSilentUntilTheLastSoloEnds) {
    PressSolo(music, 0, edit);
    PressSolo(music, 1, edit);
    // A second press lifts the solo of stave 0. Stave 1 still plays solo, so stave 0 falls silent
    // along with stave 2, which never had one.
    PressSolo(music, 0, edit);
    EXPECT_TRUE(IsSilent(0));
    EXPECT_FALSE(IsSilent(1));
    EXPECT_TRUE(IsSilent(2));
    PressMute(music, 2, edit); // can't be silenced more
    EXPECT_EQ(Channel(2).GetMuteMode(), MuteMode::Sounds);
    PressSolo(music, 1, edit);
    EXPECT_FALSE(IsSilent(0) || IsSilent(1) || IsSilent(2));
}

TEST_F(StaveMixTest, MuteGoesThroughHalfAndEndsSolo) {
    for (const MuteMode mode : {MuteMode::HalfMuted, MuteMode::Muted, MuteMode::Sounds}) {
        PressMute(music, 0, edit);
        EXPECT_EQ(Channel(0).GetMuteMode(), mode);
    }
    // One press leaves the stave half muted; the solo then has to bring it back to full sound.
    PressMute(music, 0, edit);
    PressSolo(music, 0, edit);
    EXPECT_EQ(Channel(0).GetMuteMode(), MuteMode::Sounds);
    // While the stave plays solo, the button only ends the solo. The mode stays as it was and does
    // not go on to half muted.
    PressMute(music, 0, edit);
    EXPECT_FALSE(Channel(0).IsSolo());
    EXPECT_EQ(Channel(0).GetMuteMode(), MuteMode::Sounds);

    PressSolo(music, kClickStave, edit);
    EXPECT_TRUE(IsSilent(0));
    PressMute(music, kClickStave, edit);
    EXPECT_FALSE(IsSilent(0));
    EXPECT_EQ(GetMixMute(music, kClickStave), MuteMode::Muted);
}

TEST_F(StaveMixTest, TheClickIsOnInNewScoresWhenItWasInTheLast) {
    EXPECT_EQ(GetMixMute(music, kClickStave), MuteMode::Muted);
    // The temporary edit ends with this statement, so it is complete in the history before Undo is
    // called. Undo must take back the setting for new scores too, not just the one in this score.
    PressMute(music, kClickStave, ScopedEdit(music, u"Mute"));
    EXPECT_EQ(GetMixMute(music, kClickStave), MuteMode::Sounds);
    EXPECT_EQ(GetMixMute(Music(), kClickStave), MuteMode::Sounds);
    music.GetHistory().Undo();
    EXPECT_EQ(GetMixMute(music, kClickStave), MuteMode::Muted);
    EXPECT_EQ(GetMixMute(Music(), kClickStave), MuteMode::Muted);
}

TEST_F(StaveMixTest, StavesOnOneChannelOfARealConnectionAreLinked) {
    EXPECT_TRUE(GetLinkedStaves(music, 0).empty());
    for (const int stave : {0, 2})
        Channel(stave).SetConnection(0, edit);
    // Stave 1 got no connection and is not linked, though it belongs to the same score. A
    // different channel number on the same connection is enough to part staves 0 and 2 again.
    EXPECT_EQ(GetLinkedStaves(music, 0), std::vector{2});
    Channel(2).SetChannelNumber(5, edit);
    EXPECT_TRUE(GetLinkedStaves(music, 0).empty());
}

TEST(StaveMix, PanMeetsTheControllersMiddleAndEnds) {
    const struct { int pan, value; } cases[] = {{-100, 0}, {0, 64}, {100, 127}};
    for (const auto& [pan, value] : cases)
        EXPECT_EQ(PanToController(pan), value);
    EXPECT_EQ(ControllerToPan(0), -100);
    EXPECT_EQ(ControllerToPan(63), -1);
    // The two directions are not exact inverses: pan 0 is sent as 64, and 64 reads back as 1. The
    // steps beside the middle, 63 and 64, give -1 and 1.
    EXPECT_EQ(ControllerToPan(64), 1);
    EXPECT_EQ(ControllerToPan(127), 100);
}

} // namespace
