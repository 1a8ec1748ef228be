/*
 * A flag under a mutex that threads can wait for, and the calls that reach it through a handle.
 */
#include "platform/time/kernel_object.h"

#include "platform/time.h"

#include <chrono>

namespace platform {

bool KernelObject::Wait(DWORD milliseconds) {
    std::unique_lock lock(mutex_);
    auto signalled = [this] { return isSignalled_; };
    // As a number INFINITE would be a wait of only 49 days.
    if (milliseconds == INFINITE)
        changed_.wait(lock, signalled);
    else if (!changed_.wait_for(lock, std::chrono::milliseconds(milliseconds), signalled))
        return false;
    // Still under the lock: Signal wakes all who wait, but the first one clears the flag and the
    // others wait on.
    if (resetsItself_) isSignalled_ = false;
    return true;
}

void KernelObject::Signal() {
    std::lock_guard lock(mutex_);
    isSignalled_ = true;
    changed_.notify_all();
}

void KernelObject::Reset() {
    std::lock_guard lock(mutex_);
    isSignalled_ = false;
}

} // namespace platform

using namespace platform;

DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds) {
    if (!object) return WAIT_FAILED;
    return ObjectOf(object)->Wait(milliseconds) ? WAIT_OBJECT_0 : WAIT_TIMEOUT;
}

BOOL CloseHandle(HANDLE object) {
    if (object) ObjectOf(object)->Close();
    return object != nullptr;
}
