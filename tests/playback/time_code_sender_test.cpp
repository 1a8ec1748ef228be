/*
 * Checks that the sender passes start, time codes and running state on to its receivers without
 * doubling anything. A receiver that logs its calls as text lets one comparison cover both their
 * order and their number.
 */
#include "playback/player/time_code_sender.h"

#include <gtest/gtest.h>

#include <string>

namespace {

struct Receiver : TimeCodeReceiver {
    std::string heard;
    void OnPlayStarted(int64_t time) override { heard += "start " + std::to_string(time) + '\n'; }
    void OnTimeCode(int64_t time, bool) override { heard += std::to_string(time) + '\n'; }
    void OnRunning(bool isRunning) override { heard += isRunning ? "runs\n" : "rests\n"; }
    void OnSpeedFactor(float) override {}
};

} // namespace

TEST(TimeCodeSender, TellsEachReceiverOnce) {
    TimeCodeSender sender;
    Receiver receiver, gone;
    sender.AddReceiver(receiver);
    sender.AddReceiver(receiver);
    sender.AddReceiver(gone);
    sender.RemoveReceiver(gone);
    for (const PlayerState state :
         {PlayerState::Starting, PlayerState::Playing, PlayerState::Reversed})
        sender.PlayerStateChanged(state);
    sender.PlayStarted(5);
    sender.TimeCode(700'000'000'000, false);
    sender.PlayerStateChanged(PlayerState::Paused);
    // Adding the receiver twice still gives one call each, and the three running states in a row
    // give a single "runs". The large time code would not fit into 32 bits.
    EXPECT_EQ(receiver.heard, "runs\nstart 5\n700000000000\nrests\n");
    EXPECT_EQ(gone.heard, "");
}
