/*
 * Formats local time with strftime and adds the milliseconds separately, as strftime has no field
 * for them.
 */
#include "core/logging/log_time_stamp.h"

#include <cstdio>
#include <ctime>

AnsiString LogTimeStamp() {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return LogTimeStamp(now.tv_sec * int64_t{1000} + now.tv_nsec / 1'000'000);
}

AnsiString LogTimeStamp(int64_t millisecondsSince1970) {
    const time_t seconds = millisecondsSince1970 / 1000;
    const int milliseconds = static_cast<int>(millisecondsSince1970 % 1000);
    tm local;
    localtime_r(&seconds, &local);
    char text[100];
    const size_t length = strftime(text, sizeof text, "%d/%m/%y %H:%M:%S", &local);
    // 1042 splits into second 1 and 42 ms, which adds ".042"; 1000 leaves 0 and adds nothing.
    if (milliseconds) snprintf(text + length, sizeof text - length, ".%03d", milliseconds);
    return AnsiString(text);
}
