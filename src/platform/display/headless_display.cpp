/*
 * Changes are remembered as flags and become events only when NextEvent is asked, a resize before
 * a state change. Wait sleeps until Wake is called or the time is up.
 */
#include "platform/display/headless_display.h"

#include <chrono>
#include <utility>

namespace platform {

SIZE HeadlessDisplay::SizeInMillimetres() const {
    constexpr double kMillimetresPerPixel = 25.4 / 96;
    return {static_cast<LONG>(size_.cx * kMillimetresPerPixel + 0.5),
            static_cast<LONG>(size_.cy * kMillimetresPerPixel + 0.5)};
}

void HeadlessDisplay::SetState(DisplayState state) {
    // Or-ed in, so a change that is undone before NextEvent asks is still reported, once.
    hasNewState_ |= state != state_;
    state_ = state;
}

void HeadlessDisplay::Resize(SIZE size) {
    size_ = size;
    hasNewSize_ = true;
}

bool HeadlessDisplay::NextEvent(InputEvent& event) {
    event.kind = InputEvent::Kind::Resize;
    if (std::exchange(hasNewSize_, false)) return true;
    event.kind = InputEvent::Kind::StateChange;
    return std::exchange(hasNewState_, false);
}

void HeadlessDisplay::Wait(int milliseconds) {
    std::unique_lock lock(mutex_);
    auto woken = [this] { return isWoken_; };
    // A negative time waits without limit.
    if (milliseconds < 0)
        woken_.wait(lock, woken);
    else
        woken_.wait_for(lock, std::chrono::milliseconds(milliseconds), woken);
    // Cleared under the lock: a Wake that came before Wait ends it at once, and several count as
    // one.
    isWoken_ = false;
}

bool HeadlessDisplay::SetClipboardPicture(const std::string& png) {
    clipboard_.clear();
    picture_ = png;
    return true;
}

void HeadlessDisplay::Wake() {
    {
        std::lock_guard lock(mutex_);
        isWoken_ = true;
    }
    woken_.notify_one();
}

} // namespace platform
