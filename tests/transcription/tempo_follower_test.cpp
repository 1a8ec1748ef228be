/*
 * Simulates players who don't keep to the tempo of playback and measures how well a TempoFollower
 * brings the two together. Follow moves a playback position on by the time since the last onset at
 * the speed then in force, reports the onset, and takes the new speed for the next stretch. Each
 * report is AddOnset followed by Follow with the same position. Speeds are percentages of the
 * score's tempo, and distances are in units of 256 to a crotchet.
 */
#include "transcription/tempo_follower.h"

#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace {

constexpr int kScoreTempo = 72; // crotchets a minute, at a speed of 100

// The speeds start at 100 because that is what playback begins with, before the first onset is
// followed.
struct Following {
    int slowest = 100;
    int fastest = 100;
    int last = 100;
    double farthest = 0; // from the player, in units, after the first two bars
};

struct Fingers {
    double inexact = 12; // ms, early or late
    unsigned seed = 1;
};

// Somebody plays quavers, triplets on every fourth beat.
Following Follow(int tempo, int flexibility, int scoreTempo = kScoreTempo, Fingers fingers = {}) {
    constexpr int kBeats = 64;
    Music music;
    BuildEmptyScore(music, 1, kBeats);
    TempoFollower follower(music, flexibility, 100);
    std::mt19937 random(fingers.seed);
    std::uniform_real_distribution<double> jitter(-fingers.inexact, fingers.inexact);
    Following result;
    double heard = 0; // position of playback
    double time = 0;  // ms
    for (int beat = 0; beat < kBeats; ++beat) {
        const int notes = beat % 4 == 3 ? 3 : 2;
        for (int i = 0; i < notes; ++i) {
            const double meant = beat + static_cast<double>(i) / notes;
            // An early finger must not strike before the previous onset, or time would run
            // backwards.
            const double struck = std::max(meant * 60000 / tempo + jitter(random), time);
            // Uses the speed chosen at the previous onset, so it has to come before Follow is
            // called. At a tempo of 72 and speed 100, one second moves playback by 72 * 256 / 60 =
            // 307 units.
            heard += (struck - time) * scoreTempo * result.last / 100 / 60000 * 256;
            time = struck;
            if (beat >= 8)
                result.farthest = std::max(result.farthest, std::abs(heard - meant * 256));
            const auto position = static_cast<int32_t>(std::lround(heard));
            follower.AddOnset(position);
            result.last = follower.Follow(position, result.last);
            result.slowest = std::min(result.slowest, result.last);
            result.fastest = std::max(result.fastest, result.last);
        }
    }
    return result;
}

} // namespace

TEST(TempoFollower, StaysWithASteadyPlayer) {
    for (const int flexibility : {1, 2, 3}) {
        const Following steady = Follow(kScoreTempo, flexibility);
        EXPECT_GE(steady.slowest, 99) << flexibility;
        EXPECT_LE(steady.fastest, 101) << flexibility;
        EXPECT_LT(steady.farthest, 12) << flexibility;
    }
}

TEST(TempoFollower, IsNotLedAstrayByInexactFingers) {
    constexpr int kQuick = 120;
    for (unsigned seed = 1; seed <= 10; ++seed) {
        // At 120 crotchets a minute, 25 ms are nearly 13 units to either side.
        const Following followed = Follow(kQuick, 1, kQuick, {.inexact = 25, .seed = seed});
        EXPECT_LT(followed.farthest, 32) << seed; // half a semiquaver
    }
}

TEST(TempoFollower, ComesTogetherWithAnotherSpeed) {
    for (const int tempo : {69, 76}) {
        const Following other = Follow(tempo, 1);
        // 69 against 72 needs a speed of about 96, and 76 about 106.
        EXPECT_NEAR(other.last, tempo * 100.0 / kScoreTempo, 2) << tempo;
        EXPECT_LT(other.farthest, 24) << tempo; // less than half a semiquaver
    }
    const Following fixed = Follow(76, 0);
    EXPECT_EQ(fixed.fastest, 100);
}

// Semibreves and minims, 4 % too slow: each comes nearly a semiquaver late before playback follows.
TEST(TempoFollower, KnowsWhatLongNotesOfASlowPlayerMean) {
    constexpr int kLengths[] = {768, 256, 384, 128, 512, 1024, 448, 64, 512};
    constexpr double kSlower = 1.04;
    for (const int flexibility : {0, 1}) {
        Music music;
        BuildEmptyScore(music, 1, 32);
        TempoFollower follower(music, flexibility, 100);
        double heard = 0;
        int speed = 100;
        int meant = 0;
        int farthest = 0;
        for (const int length : kLengths) {
            const auto position = static_cast<int32_t>(std::lround(heard));
            follower.AddOnset(position);
            // The position less the lateness is where the follower believes the note belongs; it
            // should be near the written position.
            farthest = std::max(farthest, std::abs(position - follower.GetLateness() - meant));
            speed = follower.Follow(position, speed);
            // A semibreve at speed 100 moves playback by 1024 * 1.04 = 1065 units, 41 more than
            // written. At a higher speed it would move further still, so the follower has to slow
            // down.
            heard += length * kSlower * speed / 100;
            meant += length;
        }
        if (flexibility > 0)
            EXPECT_LT(farthest, 32); // half a semiquaver
        else
            EXPECT_GT(farthest, 100); // who plays to a fixed click is taken at their word
    }
}
