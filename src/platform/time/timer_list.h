#pragma once

#include "platform/types.h"

#include <vector>

struct MSG;

namespace platform {

struct MessageFilter;

// The running timers. A timer that is due gives one message, however late it is taken.
class TimerList {
public:
    static TimerList& Get();

    UINT_PTR Set(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
    bool Remove(HWND window, UINT_PTR id);
    void RemoveFor(HWND window);
    bool Take(MSG& message, const MessageFilter& filter, bool remove);
    void Call(const MSG& message); // the procedure of a timer that still runs
    int TimeToNext() const;        // milliseconds, -1 without timers

private:
    struct Timer {
        HWND window;
        UINT_PTR id;
        UINT interval;
        TIMERPROC procedure;
        uint64_t due;
    };
    std::vector<Timer> timers_;
    UINT_PTR lastId_ = 0;
};

} // namespace platform
