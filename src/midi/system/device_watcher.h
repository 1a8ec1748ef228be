#pragma once

#include "gui/application/message_poster.h"

#include <atomic>
#include <functional>

// Tells, on the thread of the windows, when MIDI devices have been plugged in or taken away. There
// is one at a time.
class DeviceWatcher : private PostReceiver {
public:
    explicit DeviceWatcher(std::function<void()> changed);
    ~DeviceWatcher() override;
    DeviceWatcher(const DeviceWatcher&) = delete;
    DeviceWatcher& operator=(const DeviceWatcher&) = delete;

private:
    static void OnChange(void* watcher);
    void OnPost(int code, void* data, intptr_t value) override;

    const std::function<void()> changed_;
    MessagePoster poster_{1};
    std::atomic<bool> isPosted_ = false; // a device has several ports
};
