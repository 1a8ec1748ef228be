/*
 * Wraps system timers that belong to no window and calls their listeners. The system passes
 * TimerProc only an id, so a map leads from the id to the object, whose Fire calls the listeners
 * in turn. While Fire runs, state_ makes deletion and removal wait, because the object and its
 * list are still in use; Fire catches up on both at its end.
 */
#include "gui/application/gui_timer.h"

#include "core/containers/hash_table.h"
#include "graphics/window_exception.h"
#include "gui/window_procedure.h"
#include "platform/time.h"

#include <algorithm>

namespace {

TVHashTable<UINT_PTR, GuiTimer*>& TimerMap() {
    static auto* const timers = new TVHashTable<UINT_PTR, GuiTimer*>(50);
    return *timers;
}

} // namespace

void TimerDeleter::operator()(GuiTimer* timer) const {
    GuiTimer::Delete(timer);
}

OwnedTimer GuiTimer::Start(int milliseconds, TimerCallback& listener) {
    OwnedTimer timer(new GuiTimer(milliseconds));
    timer->AddListener(&listener);
    return timer;
}

GuiTimer::GuiTimer(int milliseconds)
    : id_(SetTimer(nullptr, 0, static_cast<UINT>(milliseconds), TimerProc)) {
    // Without an id the object still exists and can be deleted as usual, but it never fires.
    if (id_)
        TimerMap().Set(id_, this);
    else
        ReportWindowFailure(u"Could not create timer");
}

GuiTimer::~GuiTimer() {
    if (!id_) return;
    // A WM_TIMER already in the queue survives KillTimer; with the entry gone, TimerProc finds no
    // object for it.
    TimerMap().Remove(id_);
    KillTimer(nullptr, id_);
}

void GuiTimer::Delete(GuiTimer* timer) {
    if (!timer) return;
    if (timer->state_ == State::Idle)
        delete timer;
    else
        timer->state_ = State::DeletedWhileFiring;
}

void GuiTimer::AddListener(TimerCallback* listener) {
    if (listener) listeners_.push_back(listener);
}

void GuiTimer::RemoveListener(TimerCallback* listener) {
    const auto found = std::find(listeners_.begin(), listeners_.end(), listener);
    if (found == listeners_.end()) return;
    if (state_ == State::Idle)
        listeners_.erase(found);
    else
        *found = nullptr;
}

void GuiTimer::TimerProc(HWND, UINT, UINT_PTR id, DWORD) {
    if (GuiTimer* const timer = TimerMap().Get(id)) timer->Fire();
}

// A listener may open a dialog, whose messages make the timer expire again: it is not fired twice.
void GuiTimer::Fire() {
    if (state_ != State::Idle) return;
    state_ = State::Firing;
    // The count is fixed at the start, so a listener added meanwhile is first called at the next
    // expiry. An index stays valid when that addition moves the vector's memory.
    for (size_t i = 0, count = listeners_.size(); i < count; ++i) {
        try {
            if (listeners_[i]) listeners_[i]->OnTimer(this);
        } catch (...) {
            ShowCaughtException();
        }
    }
    if (state_ == State::DeletedWhileFiring) {
        // No member may be touched after this.
        delete this;
        return;
    }
    std::erase(listeners_, nullptr);
    state_ = State::Idle;
}

DWORD PreciseTime() {
    // Asks for a resolution of 1 ms just for this reading; each begin needs its matching end.
    timeBeginPeriod(1);
    const DWORD now = timeGetTime();
    timeEndPeriod(1);
    return now;
}

void SleepMs(DWORD milliseconds) {
    Sleep(milliseconds);
}
