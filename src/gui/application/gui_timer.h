#pragma once

#include "platform/types.h"

#include <memory>
#include <vector>

class GuiTimer;

class TimerCallback {
public:
    virtual void OnTimer(GuiTimer* timer) = 0;

protected:
    ~TimerCallback() = default;
};

struct TimerDeleter {
    void operator()(GuiTimer* timer) const;
};
using OwnedTimer = std::unique_ptr<GuiTimer, TimerDeleter>;

// Calls its listeners again and again, on the user-interface thread. It may end at any time, also
// from inside OnTimer.
class GuiTimer {
public:
    // For a single listener. The timer runs until its owner lets it go.
    static OwnedTimer Start(int milliseconds, TimerCallback& listener);

    // Made with new and ended with Delete.
    explicit GuiTimer(int milliseconds);
    GuiTimer(const GuiTimer&) = delete;
    GuiTimer& operator=(const GuiTimer&) = delete;

    static void Delete(GuiTimer* timer); // null does nothing

    void AddListener(TimerCallback* listener);
    void RemoveListener(TimerCallback* listener);

private:
    enum class State { Idle, Firing, DeletedWhileFiring };

    ~GuiTimer();
    static void TimerProc(HWND window, UINT message, UINT_PTR id, DWORD time);
    void Fire();

    std::vector<TimerCallback*> listeners_; // null: removed while firing
    State state_ = State::Idle;
    UINT_PTR id_ = 0;
};

// Milliseconds that wrap after 49 days; for any thread.
DWORD PreciseTime();
void SleepMs(DWORD milliseconds);
