/*
 * Converts times between counts of 1/100000 seconds, frame numbers and text. The conversions take
 * rate and labels from one table. Timecode text goes through frame numbers in both directions,
 * while clock text is cut straight from the time. FramesToTime and TimeToFrames round as a pair,
 * so that a frame made into a time comes back as the same frame. An unknown frame type gives zero,
 * or the first rate, instead of failing.
 */
#include "document/time_text.h"

#include "core/text/format.h"
#include "core/text/regular_expression.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

struct FrameCounting {
    double rate;
    int labels; // a second
};
// Indexed by the value of TimecodeFrameType, so the rows must keep its order.
constexpr FrameCounting kCountings[] = {{24, 24},    {25, 25},    {30, 30}, {100, 100},
                                        {29.97, 30}, {29.97, 30}, {15, 15}};

constexpr int kLabelsPerMinute = 1800; // at 30 frames a second
constexpr int kDropped = 2;            // labels a minute
constexpr int kFramesPerTenMinutes = 10 * kLabelsPerMinute - 9 * kDropped;
// Times that stand just before a frame of 1/29.97 seconds still belong to it.
constexpr double kFrameTolerance = 0.05;

constexpr int kSecondsPerMinute = 60;
constexpr int kSecondsPerHour = 3600;
constexpr int kHoursPerDay = 24;

// Null for a value outside the table. A negative one becomes a huge index in the cast and is
// caught by the same test.
const FrameCounting* FindCounting(TimecodeFrameType type) {
    const auto index = static_cast<size_t>(type);
    return index < std::size(kCountings) ? &kCountings[index] : nullptr;
}

bool IsVideoRate(TimecodeFrameType type) {
    return type == TimecodeFrameType::F2997 || type == TimecodeFrameType::F2997Drop;
}

// The labels that were left out up to a frame, which isn't negative.
int32_t DroppedLabels(int32_t frames) {
    const int32_t tens = frames / kFramesPerTenMinutes;
    const int32_t rest = frames % kFramesPerTenMinutes;
    // The first of ten minutes has 1800 frames and the others 1798, so with 2 taken off, each
    // later minute begins at a multiple of 1798. Frame 1799 gives 1797 / 1798 = 0 and stays
    // 00:00:59:29; frame 1800 gives 1, and its label 1802 reads 00:01:00:02.
    const int32_t minutes = rest > kDropped ? (rest - kDropped) / (kLabelsPerMinute - kDropped) : 0;
    return tens * 9 * kDropped + minutes * kDropped;
}

String TwoDigitText(int number) {
    return number < 10 ? u"0" + String(number) : String(number);
}

// Leaves out leading parts that are zero: 5 seconds give 5, 65 give 1'05 and 3723 give 1:02'03.
// The closing quote is left to FormatTime, as tenths may come before it.
String FormatClockText(bool negative, int hours, int minutes, int seconds) {
    String text = negative ? u"-" : u"";
    if (hours > 0) text += String(hours) + u":";
    if (hours == 0 && minutes == 0) return text + String(seconds);
    return text + (hours > 0 ? TwoDigitText(minutes) : String(minutes)) + u"'" +
           TwoDigitText(seconds);
}

// The parts of a match as numbers.
class TimePattern {
public:
    explicit TimePattern(const WChar* pattern) : expression_(pattern) {}

    bool Matches(const String& text) const { return expression_.Matches(text); }
    String Part(const String& text, int part) const {
        int start = 0;
        int end = 0;
        expression_.RegexSearch(text, start, end, part);
        return text.Mid(start, end - start);
    }
    // More digits than a time can have would overflow.
    int Number(const String& text, int part) const {
        constexpr int most = 99999;
        return std::min(Part(text, part).ToInt(), most);
    }
    int64_t Seconds(const String& text, int part) const {
        // The cap keeps the product at 1e14, well within 64 bits. It is rounded because a decimal
        // fraction held in binary can fall just below its count.
        constexpr double most = 1e9;
        return std::llround(std::min(Part(text, part).ToDouble(), most) * kTimePerSecond);
    }

private:
    RegularExpression expression_;
};

} // namespace

double FrameRateOf(TimecodeFrameType type) {
    const FrameCounting* const counting = FindCounting(type);
    return counting ? counting->rate : kCountings[0].rate;
}

int32_t TimecodeToFrames(int hours, int minutes, int seconds, int frames, TimecodeFrameType type) {
    const FrameCounting* const counting = FindCounting(type);
    if (!counting) return 0;
    // With the other parts at 99999, the most that ParseTime passes, 100 labels a second come to
    // 970093899, which still fits into 32 bits.
    constexpr int mostHours = 1000; // more frames could not be counted
    const int totalMinutes = std::min(hours, mostHours) * 60 + minutes;
    const int labels = (totalMinutes * kSecondsPerMinute + seconds) * counting->labels + frames;
    if (type != TimecodeFrameType::F2997Drop) return labels;
    // The reverse of DroppedLabels, counted from the minutes: 00:01:00:02 is label 1802 and frame
    // 1800, and ten minutes are 18000 - 2 * (10 - 1) = 17982 frames.
    return labels - kDropped * (totalMinutes - totalMinutes / 10);
}

int64_t FramesToTime(int32_t frames, TimecodeFrameType type) {
    const FrameCounting* const counting = FindCounting(type);
    if (!counting) return 0;
    const int64_t time = frames * kTimePerSecond;
    // The cast cuts towards zero: frame 1800 lies at 6006006.006 and becomes 6006006, which is a
    // hair less than 1800 frames. kFrameTolerance makes up for that in TimeToFrames.
    if (IsVideoRate(type)) return static_cast<int64_t>(static_cast<double>(time) / counting->rate);
    // Away from zero, or the frame that lies at this time would be the one before.
    const int64_t away = frames < 0 ? 1 - counting->labels : counting->labels - 1;
    // Frame 1 at 24 a second lies at (100000 + 23) / 24 = 4167, and 4167 * 24 / 100000 is 1 again.
    // From 4166 it would be 0.
    return (time + away) / counting->labels;
}

int32_t TimeToFrames(int64_t time, TimecodeFrameType type) {
    const FrameCounting* const counting = FindCounting(type);
    if (!counting) return 0;
    time = std::clamp(time, -kLongestTime, kLongestTime);
    if (!IsVideoRate(type)) return static_cast<int32_t>(time * counting->labels / kTimePerSecond);
    const double frames = static_cast<double>(time) * counting->rate / kTimePerSecond;
    return static_cast<int32_t>(frames + (frames < 0 ? -kFrameTolerance : kFrameTolerance));
}

int64_t TimecodeToTime(int hours, int minutes, int seconds, int frames, TimecodeFrameType type) {
    return FramesToTime(TimecodeToFrames(hours, minutes, seconds, frames, type), type);
}

String FormatTimecode(int32_t frames, TimecodeFrameType type) {
    const FrameCounting* const counting = FindCounting(type);
    if (!counting) return u"00:00:00:00";
    int32_t labels = std::abs(frames);
    if (type == TimecodeFrameType::F2997Drop) labels += DroppedLabels(labels);
    const int32_t seconds = labels / counting->labels;
    // Hours start again after a day, so 25 hours show as 01. Negative ones get no leading zero, as
    // in -1:00:00:00.
    const int hours = seconds / kSecondsPerHour % kHoursPerDay;
    return (frames < 0 ? u"-" + String(hours) : TwoDigitText(hours)) + u":" +
           TwoDigitText(seconds / kSecondsPerMinute % 60) + u":" + TwoDigitText(seconds % 60) +
           u":" + TwoDigitText(labels % counting->labels);
}

String FormatTime(int64_t time, TimeDisplayStyle style, TimecodeFrameType type, bool compact) {
    if (style == TimeDisplayStyle::Timecode) return FormatTimecode(TimeToFrames(time, type), type);
    if (style != TimeDisplayStyle::Seconds && style != TimeDisplayStyle::Tenths) return String();

    const bool negative = time < 0;
    // Cut, not rounded: 6559999 gives 655 tenths and shows as 1'05.5". All parts come from this
    // one number, so they agree with each other.
    const int64_t tenths = std::abs(time) / (kTimePerSecond / 10);
    const int64_t total = tenths / 10;
    const auto hours = static_cast<int>(total / kSecondsPerHour % kHoursPerDay);
    const auto minutes = static_cast<int>(total / kSecondsPerMinute % 60);
    const auto seconds = static_cast<int>(total % 60);
    const bool hasTenths = style == TimeDisplayStyle::Tenths;
    String text;
    if (compact) {
        text = FormatClockText(negative, hours, minutes, seconds);
    } else {
        const bool hasShortHours = negative && hasTenths;
        text = (negative ? u"-" : u"") + (hasShortHours ? String(hours) : TwoDigitText(hours)) +
               u":" + TwoDigitText(minutes) + u"'" + TwoDigitText(seconds);
    }
    if (hasTenths) text += u"." + String(static_cast<int>(tenths % 10));
    return text + u"\"";
}

int64_t ParseTime(const String& text, TimecodeFrameType type) {
    // The patterns let a minus pass but don't capture it, since the sign is applied once at the
    // end. Four of them must fit the whole text. The loose one needn't and is the last resort: 12
    // s is read as 12 seconds.
    static const TimePattern timecode(u"^-?([0-9]+):([0-9]+):([0-9]+):([0-9]+)$");
    static const TimePattern withHours(u"^-?([0-9]+):([0-9]+)'([.0-9]*)\"?$");
    static const TimePattern withMinutes(u"^-?([0-9]+)'([.0-9]+)\"?$");
    static const TimePattern seconds(u"^-?([.0-9]*)\"?$");
    static const TimePattern looseSeconds(u"-?([.0-9]*)");

    int64_t time = 0;
    if (timecode.Matches(text)) {
        time = TimecodeToTime(timecode.Number(text, 1), timecode.Number(text, 2),
                              timecode.Number(text, 3), timecode.Number(text, 4), type);
    } else if (withHours.Matches(text)) {
        const int64_t minutes = withHours.Number(text, 1) * 60 + withHours.Number(text, 2);
        // For 1:02'03.5 these are 62 minutes, or 372000000, and 350000 for the seconds.
        time = minutes * kSecondsPerMinute * kTimePerSecond + withHours.Seconds(text, 3);
    } else if (withMinutes.Matches(text)) {
        time = int64_t{withMinutes.Number(text, 1)} * kSecondsPerMinute * kTimePerSecond +
               withMinutes.Seconds(text, 2);
    } else {
        time = (seconds.Matches(text) ? seconds : looseSeconds).Seconds(text, 1);
    }
    return text.StartsWith(u"-") ? -time : time;
}

int32_t ParseTimeToFrames(const String& text, TimecodeFrameType type) {
    return TimeToFrames(ParseTime(text, type), type);
}
