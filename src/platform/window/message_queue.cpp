/*
 * Keeps posted messages in order behind a mutex and hands out the oldest that fits a filter. Post
 * wakes the display so that a sleeping message loop looks again. Quitting is a separate flag
 * outside the list and the lock, which the message loop asks for after posted messages and input.
 */
#include "platform/window/message_queue.h"

#include "platform/display/display.h"
#include "platform/time.h"
#include "platform/window.h"
#include "platform/window/input_queue.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <utility>

namespace platform {

bool MessageFilter::TakesWindow(HWND target) const {
    return !window || target == window || IsChild(window, target);
}

MessageQueue& MessageQueue::Get() {
    // Never deleted, so that posting still works while other static objects are being destroyed.
    static auto* queue = new MessageQueue;
    return *queue;
}

void MessageQueue::Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    {
        std::lock_guard lock(mutex_);
        messages_.push_back({window, message, wParam, lParam, timeGetTime(), {}});
    }
    // The lock is already released here, so the woken thread need not wait for it.
    if (Display::IsOpen()) Display::Get().Wake();
}

void MessageQueue::PostQuit(int exitCode) {
    isQuitting_ = true;
    exitCode_ = exitCode;
}

bool MessageQueue::Take(MSG& message, const MessageFilter& filter, bool remove) {
    std::lock_guard lock(mutex_);
    for (auto at = messages_.begin(); at != messages_.end(); ++at) {
        if (!filter.Takes(at->message) || !filter.TakesWindow(at->hwnd)) continue;
        message = *at;
        // Post leaves the place empty; the pointer's position is filled in when the message is
        // taken, even if it is only looked at.
        message.pt = InputQueue::Get().Pointer();
        if (remove) messages_.erase(at);
        return true;
    }
    return false;
}

bool MessageQueue::TakeQuit(MSG& message, bool remove) {
    if (!isQuitting_) return false;
    message = {nullptr, WM_QUIT, static_cast<WPARAM>(exitCode_), 0, timeGetTime(), {}};
    if (remove) isQuitting_ = false;
    return true;
}

void MessageQueue::DropFor(HWND window) {
    std::lock_guard lock(mutex_);
    std::erase_if(messages_, [window](const MSG& message) { return message.hwnd == window; });
}

bool MessageQueue::IsEmpty() {
    std::lock_guard lock(mutex_);
    return messages_.empty();
}

} // namespace platform
