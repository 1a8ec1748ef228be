/*
 * Keeps timers in one list and turns those that are due into WM_TIMER messages when asked. Nothing
 * fires by itself: Take compares the due times with a steady clock, and Call later runs the
 * procedure that the message carries in lParam. TimeToNext tells how long it is until Take can
 * find something. SetTimer and KillTimer lead to the same shared list.
 */
#include "platform/time/timer_list.h"

#include "platform/time.h"
#include "platform/window.h"
#include "platform/window/message_queue.h"

#include <algorithm>
#include <chrono>

namespace platform {
namespace {

uint64_t Now() {
    auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

} // namespace

TimerList& TimerList::Get() {
    static auto* timers = new TimerList;
    return *timers;
}

UINT_PTR TimerList::Set(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    constexpr UINT kShortest = 1;
    UINT interval = std::max(milliseconds, kShortest);
    for (Timer& timer : timers_)
        if (timer.window == window && timer.id == id && (window || id)) {
            timer.interval = interval;
            timer.procedure = procedure;
            timer.due = Now() + interval;
            return window ? 1 : id;
        }
    // Without a window the caller's id only serves to find a running timer. A new one gets the
    // next number, from 1 on, so id 0 always makes a new timer.
    if (!window) id = ++lastId_;
    timers_.push_back({window, id, interval, procedure, Now() + interval});
    return window ? 1 : id;
}

bool TimerList::Remove(HWND window, UINT_PTR id) {
    return std::erase_if(timers_, [=](auto& t) { return t.window == window && t.id == id; });
}

void TimerList::RemoveFor(HWND window) {
    std::erase_if(timers_, [=](auto& timer) { return timer.window == window; });
}

bool TimerList::Take(MSG& message, const MessageFilter& filter, bool remove) {
    if (!filter.Takes(WM_TIMER)) return false;
    uint64_t now = Now();
    Timer* next = nullptr; // the one that waits longest
    for (Timer& timer : timers_)
        if (timer.due <= now && filter.TakesWindow(timer.window) &&
            (!next || timer.due < next->due))
            next = &timer;
    if (!next) return false;
    message = {next->window,  WM_TIMER, next->id, reinterpret_cast<LPARAM>(next->procedure),
               timeGetTime(), {}};
    GetCursorPos(&message.pt);
    // Counts from now, so missed turns are dropped: with an interval of 100, due at 1000 and taken
    // at 1350, it is due again at 1450.
    if (remove) next->due = now + next->interval;
    return true;
}

void TimerList::Call(const MSG& message) {
    auto procedure = reinterpret_cast<TIMERPROC>(message.lParam);
    // The timer may have been removed or given another procedure since the message was taken, so
    // lParam is called only if the list still holds it.
    bool isRunning = std::any_of(timers_.begin(), timers_.end(), [&](auto& timer) {
        return timer.window == message.hwnd && timer.id == message.wParam &&
               timer.procedure == procedure;
    });
    if (isRunning) procedure(message.hwnd, WM_TIMER, message.wParam, timeGetTime());
}

int TimerList::TimeToNext() const {
    if (timers_.empty()) return -1;
    uint64_t due = UINT64_MAX;
    for (const Timer& timer : timers_)
        due = std::min(due, timer.due);
    uint64_t now = Now();
    return due <= now ? 0 : static_cast<int>(std::min<uint64_t>(due - now, INT32_MAX));
}

} // namespace platform

using namespace platform;

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    return TimerList::Get().Set(window, id, milliseconds, procedure);
}

BOOL KillTimer(HWND window, UINT_PTR id) {
    return TimerList::Get().Remove(window, id);
}
