#pragma once

#include "core/text/text.h"
#include "playback/order/performance_order.h"
#include "playback/order/play_position.h"
#include "playback/states/traced_bars.h"
#include "score/painting/score_times.h"
#include "score/signatures/meter.h"

#include <cstdint>
#include <vector>

class EditContext;
class Score;

// Where playback stands, or will start. Times are in 1/100000 seconds on the score's clock.
struct PlaybackPlace {
    PlayPosition position;
    int64_t time = 0;
};

// Tells for every place of a score when it is played, and what is played at a time. Positions count
// 1024 to a whole note. Worked out when it is asked for, after an edit that playback notices.
class ScoreDataCache : public ScoreTimes {
public:
    explicit ScoreDataCache(const Score& score);

    void OnEdit(const EditContext& edit);

    const PerformanceOrder& GetOrder();

    // Absolute ticks count from the start of the playing.
    int64_t TimeOfTicks(int32_t ticks);
    int32_t TicksOfTime(int64_t time);
    int64_t TimeOfPosition(const PlayPosition& place);
    PlayPosition ScorePositionOfTime(int64_t time);
    int64_t EndTime();
    int64_t Duration();

    Meter TimeSignatureOfBar(int bar) const;
    double BeatsPerMinuteAt(const PlayPosition& place);
    // "5.3": a bar as it is numbered, and a beat; "<1.1" and ">32.4" outside the score.
    String BarBeatText(int bar, int position) const;
    std::vector<String> GetBarTimes(int bar) override;
    std::vector<HitPointMark> GetHitPoints(int bar) override;
    String GetDuration() override;
    String FormatScoreTime(int64_t time, bool compact) const;

private:
    struct TempoPoint {
        int32_t tick;
        int32_t tempo; // microseconds a quarter note
        int64_t time;
    };

    void Update();
    int32_t AbsoluteTicks(const PlayPosition& place) const;
    const TempoPoint& TempoAt(int32_t tick) const;

    const Score& score_;
    TracedBars holds_; // where staves change the tempo
    bool isStale_ = true;
    PerformanceOrder order_;
    std::vector<int32_t> startTicks_; // of the played bars, and of the end
    std::vector<TempoPoint> tempos_;  // never empty once it is worked out
};
