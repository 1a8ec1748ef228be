/*
 * Turns the system's change callback into a posted message, so that changed_ runs from OnPost.
 */
#include "midi/system/device_watcher.h"

#include "platform/midi.h"

#include <utility>

DeviceWatcher::DeviceWatcher(std::function<void()> changed) : changed_(std::move(changed)) {
    midiSetChangeProc(&OnChange, this);
}

DeviceWatcher::~DeviceWatcher() {
    midiSetChangeProc(nullptr, nullptr);
    poster_.Forget(this);
}

void DeviceWatcher::OnChange(void* watcher) {
    auto& self = *static_cast<DeviceWatcher*>(watcher);
    if (!self.isPosted_.exchange(true)) self.poster_.Post(&self, 0);
}

void DeviceWatcher::OnPost(int, void*, intptr_t) {
    // Reset before the call, so that a change during it is posted again.
    isPosted_ = false;
    changed_();
}
