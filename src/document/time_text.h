#pragma once

#include "core/text/text.h"

#include <cstdint>

// Times as the transport, videos and hit points show and take them. They count 1/100000 seconds and
// can be negative.
constexpr int64_t kTimePerSecond = 100000;
// 1000 hours, whose frames and ticks can still be counted. What is longer is counted like it.
constexpr int64_t kLongestTime = 1000 * 3600 * kTimePerSecond;

// How timecodes count frames. At 29.97 frames a second the labels still count 30; drop-frame leaves
// out two labels a minute, but for every tenth, so that they keep up with the clock.
enum class TimecodeFrameType : int32_t { F24, F25, F30, F100, F2997, F2997Drop, F15 };

enum class TimeDisplayStyle : int32_t { Timecode, Seconds, Tenths };

double FrameRateOf(TimecodeFrameType type);
int32_t TimecodeToFrames(int hours, int minutes, int seconds, int frames, TimecodeFrameType type);
int64_t FramesToTime(int32_t frames, TimecodeFrameType type);
int32_t TimeToFrames(int64_t time, TimecodeFrameType type);
int64_t TimecodeToTime(int hours, int minutes, int seconds, int frames, TimecodeFrameType type);

String FormatTimecode(int32_t frames, TimecodeFrameType type);
// Compact: 1'05" instead of 00:01'05".
String FormatTime(int64_t time, TimeDisplayStyle style, TimecodeFrameType type, bool compact);

// Reads any of these texts, and plain seconds. What names no time is 0.
int64_t ParseTime(const String& text, TimecodeFrameType type);
int32_t ParseTimeToFrames(const String& text, TimecodeFrameType type);
