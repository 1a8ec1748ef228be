/*
 * Checks that a film follows the time handed to it through Sync, whether that time runs on, jumps,
 * runs faster or lies outside the film. Each test gets a fresh player with a short film already
 * open. The tests start it with Play, feed it times and compare GetPosition with the time last
 * told.
 */
#include "gui/video/movie_player.h"

#include "core/files/disk_file.h"
#include "support/film_file.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;

class MoviePlayerTest : public testing::Test {
protected:
    MoviePlayerTest() {
        const auto file = std::filesystem::path(testing::TempDir()) / "movie_player_test.mp4";
        MakeFilm(file);
        EXPECT_TRUE(player.Open(DiskFile(String::FromUtf8(file.c_str()))));
        std::filesystem::remove(file);
    }

    // Tells it a time that runs, as playback does. Answers how far it is away from that at the end.
    double PlayFor(int milliseconds, double from, double rate = 1) {
        const auto start = Clock::now();
        for (;;) {
            const double played =
                std::chrono::duration<double, std::milli>(Clock::now() - start).count();
            player.Sync(from + played * rate);
            // The loop ends right after a Sync, so the position is compared with the time just
            // told. From 2000, with 610 played at rate 1 and a position of 2650, the answer is 40.
            if (played > milliseconds) return player.GetPosition() - from - played * rate;
            player.IsMoving();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    }

    MoviePlayer player;
};

constexpr double kInStep = 200; // ms

} // namespace

TEST_F(MoviePlayerTest, StaysInStepWithTheTimeThatItIsTold) {
    player.Cue(2000, 1);
    EXPECT_TRUE(player.IsStopped());
    player.Play();
    EXPECT_NEAR(PlayFor(600, 2000), 0, kInStep);
    EXPECT_FALSE(player.IsStopped());
    // The run before ended near 2000 + 600 = 2600, so this jumps about 300 ms, more than kInStep
    // lets pass.
    EXPECT_NEAR(PlayFor(300, 2900), 0, kInStep); // a little ahead
    EXPECT_NEAR(PlayFor(600, 7000), 0, kInStep); // somewhere else
    player.SetRate(2);
    EXPECT_NEAR(PlayFor(600, 3000, 2), 0, kInStep);
    player.Stop();
    EXPECT_TRUE(player.IsStopped());
}

TEST_F(MoviePlayerTest, StandsBeforeItsStartAndAfterItsEnd) {
    player.Play();
    player.Sync(-3000);
    EXPECT_TRUE(player.IsStopped());
    EXPECT_NEAR(player.GetPosition(), 0, 50);
    player.Sync(100);
    EXPECT_FALSE(player.IsStopped());
    player.Sync(60000);
    EXPECT_TRUE(player.IsStopped());
    // Sync may return before the picture has arrived, so the position is read once nothing moves
    // any more.
    while (player.IsMoving())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_NEAR(player.GetPosition(), 10000, 100);
    player.Sync(5000); // the music goes back
    EXPECT_FALSE(player.IsStopped());
}
