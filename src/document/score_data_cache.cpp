/*
 * Converts between score positions, ticks of the performance and times in 1/100000 seconds. OnEdit
 * just marks the cache as stale; the next question that needs it runs Update, which lays out the
 * played bars in order, sums up their start ticks and places tempo points along them. A position
 * becomes a time by way of its ticks and the tempo point before them, and the way back reverses
 * these steps. TempoAt and AbsoluteTicks don't update by themselves, so their callers must do it
 * first.
 */
#include "document/score_data_cache.h"

#include "document/score.h"
#include "document/time_text.h"
#include "playback/render/tempo_changes.h"
#include "score/bars/bar_position.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <limits>

namespace {

constexpr int32_t kDefaultTempo = 600000; // 100 quarter notes a minute
constexpr int32_t kLastTick = std::numeric_limits<int32_t>::max();
// Microseconds a quarter note, times ticks, in 1/100000 seconds.
constexpr int64_t kTempoDivisor = kQuarterNote * 10;

// Halves go away from zero.
int64_t RoundedQuotient(int64_t value, int64_t divisor) {
    // Half the divisor is added before dividing: 7 by 2 gives (7 + 1) / 2 = 4, and -7 by 2 gives
    // -4.
    const int64_t magnitude = ((value < 0 ? -value : value) + divisor / 2) / divisor;
    return value < 0 ? -magnitude : magnitude;
}

} // namespace

ScoreDataCache::ScoreDataCache(const Score& score)
    : score_(score), holds_(score.GetMusic(), ChangesTempo) {}

void ScoreDataCache::OnEdit(const EditContext& edit) {
    const ChangedBars& changes = edit.Changes();
    // Told of every edit, while the rest goes stale only when playback or options changed.
    holds_.OnEdit(changes);
    if (changes.PlaybackChanged() || changes.OptionsChanged()) isStale_ = true;
}

void ScoreDataCache::Update() {
    if (!isStale_) return;
    // Cleared first: TimeOfTicks, called for each tempo change below, runs Update again and has to
    // return at once.
    isStale_ = false;
    const Music& music = score_.GetMusic();
    order_ = PerformanceOrder(music, music.GetPlaybackData().options.GetPlayRepeats());
    // Gets one value more than there are entries, the last being the end of the performance. Bars
    // that take 100 and 200 ticks give 0, 100, 300.
    startTicks_ = {0};
    for (const PerformanceOrderEntry& entry : order_.Entries())
        startTicks_.push_back(startTicks_.back() + entry.GetTimeToNext(music));
    // This first point is there even without tempo changes, so TempoAt has something to return.
    // Its time is the video's start time for the score, not necessarily 0.
    tempos_ = {{0, kDefaultTempo, music.GetPlaybackData().video.GetScoreStartTime()}};
    holds_.Update();
    // Each time is worked out from the points already in the list, so the changes have to come in
    // rising order of ticks.
    for (const auto& [tick, tempo] : FindTempoChanges(music, order_.Entries(), holds_))
        tempos_.push_back({tick, tempo, TimeOfTicks(tick)});
}

const PerformanceOrder& ScoreDataCache::GetOrder() {
    Update();
    return order_;
}

const ScoreDataCache::TempoPoint& ScoreDataCache::TempoAt(int32_t tick) const {
    // The search begins at the second point, so that next - 1 exists for any tick. A tick right on
    // a change gets the new tempo.
    const auto next =
        std::upper_bound(tempos_.begin() + 1, tempos_.end(), tick,
                         [](int32_t at, const TempoPoint& point) { return at < point.tick; });
    return *(next - 1);
}

int64_t ScoreDataCache::TimeOfTicks(int32_t ticks) {
    Update();
    if (ticks < 0) return 0;
    const TempoPoint& point = TempoAt(ticks);
    // Widened before multiplying, as the product soon outgrows 32 bits. At 600000 microseconds a
    // quarter note, one quarter after the point adds 60000, which is 0.6 seconds.
    return point.time + RoundedQuotient(int64_t{ticks - point.tick} * point.tempo, kTempoDivisor);
}

int32_t ScoreDataCache::TicksOfTime(int64_t time) {
    Update();
    if (time < tempos_.front().time) return 0;
    const auto next =
        std::upper_bound(tempos_.begin() + 1, tempos_.end(), time,
                         [](int64_t at, const TempoPoint& point) { return at < point.time; });
    const TempoPoint& point = *(next - 1);
    // A time beyond kLongestTime counts as that, which bounds the product in the next step.
    const int64_t passed = std::min(time, kLongestTime) - point.time;
    // The divisor is at least 1, so a tempo of 0 can't divide by zero.
    const int64_t ticks = RoundedQuotient(passed * kTempoDivisor, std::max(point.tempo, 1));
    return static_cast<int32_t>(std::min<int64_t>(point.tick + ticks, kLastTick));
}

int32_t ScoreDataCache::AbsoluteTicks(const PlayPosition& place) const {
    if (place.playedBar >= order_.GetCount()) return startTicks_.back();
    const int index = std::max(place.playedBar, 0);
    const int first = std::max<int>(order_[index].start, 0);
    const int32_t length = order_[index].GetLength(score_.GetMusic());
    // The place is held between the start and the end of what is played of the bar. Where playing
    // enters a bar at 100, position 150 is 50 ticks after the entry's start, and position 30
    // counts as 0.
    return startTicks_[index] + std::clamp(place.position - first, 0, length);
}

int64_t ScoreDataCache::TimeOfPosition(const PlayPosition& place) {
    Update();
    return TimeOfTicks(AbsoluteTicks(place));
}

PlayPosition ScoreDataCache::ScorePositionOfTime(int64_t time) {
    Update();
    if (time < tempos_.front().time) return {};
    const int32_t ticks = TicksOfTime(time);
    const auto next = std::upper_bound(startTicks_.begin(), startTicks_.end(), ticks);
    const int index = static_cast<int>(next - startTicks_.begin()) - 1;
    // From the end on, the place is the start of a bar behind the last one.
    if (index >= order_.GetCount()) return {index, score_.GetMusic().GetNumBars() + 1, 0};
    const PerformanceOrderEntry& entry = order_[index];
    // When the next entry starts later than this one's length, the place waits at the end of the
    // bar.
    const int played = std::min(ticks - startTicks_[index], entry.GetLength(score_.GetMusic()));
    return {index, entry.bar, std::max<int>(entry.start, 0) + played};
}

int64_t ScoreDataCache::EndTime() {
    Update();
    return TimeOfTicks(startTicks_.back());
}

int64_t ScoreDataCache::Duration() {
    return EndTime() - tempos_.front().time;
}

Meter ScoreDataCache::TimeSignatureOfBar(int bar) const {
    const Music& music = score_.GetMusic();
    return music.GetTimeSignatureInForce(std::clamp(bar, 0, music.GetNumBars())).GetMeter();
}

double ScoreDataCache::BeatsPerMinuteAt(const PlayPosition& place) {
    constexpr double microsecondsPerMinute = 60000000;
    Update();
    const double quarters = microsecondsPerMinute / TempoAt(AbsoluteTicks(place)).tempo;
    // 100 quarter notes a minute are 200 beats of an eighth, or 50 of a half note.
    return quarters * kQuarterNote / TimeSignatureOfBar(place.bar).GetBeatLength();
}

String ScoreDataCache::BarBeatText(int bar, int position) const {
    const Music& music = score_.GetMusic();
    const Meter meter = TimeSignatureOfBar(bar);
    if (bar <= 0) return u"<1.1";
    const int last = music.GetNumBars();
    const String number(music.GetSystemStave().GetBarNumber(std::min(bar, last)));
    // With four beats in a bar and 32 as the last bar's number, this gives >32.4.
    if (bar > last)
        return u">" + number + u"." + String(meter.GetBarLength() / meter.GetBeatLength());
    const double beat = static_cast<double>(std::max(position, 0)) / meter.GetBeatLength() + 1;
    // As good as the next bar: the last beat would be rounded up to one that its bar doesn't have.
    constexpr int kHardly = 200; // part of a beat
    const int left = music.GetBarLength(bar) - position;
    // With beats of 1000 ticks, the last 5 ticks before the barline already read as beat 1 of the
    // next bar.
    if (bar < last && left * kHardly <= meter.GetBeatLength()) return BarBeatText(bar + 1, 0);
    return number + u"." + String(beat, 2, true);
}

std::vector<String> ScoreDataCache::GetBarTimes(int bar) {
    Update();
    std::vector<String> times;
    // A repeated bar yields one time for each pass; a pass that enters it midway is left out.
    for (int i = 0; i < order_.GetCount(); ++i)
        if (order_[i].bar == bar && order_[i].start <= 0)
            times.push_back(FormatScoreTime(TimeOfPosition({i, bar, 0}), true));
    return times;
}

std::vector<ScoreTimes::HitPointMark> ScoreDataCache::GetHitPoints(int bar) {
    const VideoSettings& video = score_.GetMusic().GetPlaybackData().video;
    std::vector<HitPointMark> marks;
    for (const HitPointInfo& point : video.GetHitPoints()) {
        const PlayPosition place = ScorePositionOfTime(point.Time);
        // The place comes from the performance, so a hit point in any pass of a repeated bar is
        // marked in that bar.
        if (place.bar != bar) continue;
        String text;
        const auto add = [&](const String& part) {
            if (text.IsNotEmpty()) text += u' ';
            text += part;
        };
        if (video.ShowsTimeCode()) add(FormatScoreTime(point.Time, true));
        if (video.ShowsLocation()) add(BarBeatText(place.bar, place.position));
        if (video.ShowsLabel()) add(point.Name);
        // When the video settings show none of the three, or they give no text, there is no mark.
        if (text.IsNotEmpty()) marks.push_back({place.position, text});
    }
    return marks;
}

String ScoreDataCache::GetDuration() {
    return FormatScoreTime(Duration(), true);
}

String ScoreDataCache::FormatScoreTime(int64_t time, bool compact) const {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    return FormatTime(time, static_cast<TimeDisplayStyle>(rules.GetTimeCodeDisplay()),
                      static_cast<TimecodeFrameType>(rules.GetTimeCodeFrameRate()), compact);
}
