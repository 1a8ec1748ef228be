/*
 * A repeating timer that hands its owner the time since it was started; the owner must outlive it,
 * as only a reference is kept.
 */
#pragma once

#include "gui/application/gui_timer.h"

class TransportTimerCallback {
public:
    virtual void OnWinding(int milliseconds) = 0; // since the button was pressed

protected:
    // Protected and not virtual: nobody can delete an owner through this interface.
    ~TransportTimerCallback() = default;
};

// Runs while somebody holds a winding button.
class TransportTimer : private TimerCallback {
public:
    explicit TransportTimer(TransportTimerCallback& callback) : callback_(callback) {}
    TransportTimer(const TransportTimer&) = delete;
    TransportTimer& operator=(const TransportTimer&) = delete;

    void Start();
    void Stop();

private:
    void OnTimer(GuiTimer* timer) override;

    TransportTimerCallback& callback_;
    OwnedTimer timer_;
    int elapsed_ = 0;
};
