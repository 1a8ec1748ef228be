#pragma once

#include "platform/types.h"

#include <condition_variable>
#include <mutex>

namespace platform {

// What a HANDLE that can be waited for or closed points to.
class KernelObject {
public:
    virtual ~KernelObject() = default;
    virtual void Close() = 0; // the owner is done with the handle

    bool Wait(DWORD milliseconds); // false: the time is over
    void Signal();
    void Reset();

protected:
    explicit KernelObject(bool resetsItself, bool isSignalled = false)
        : resetsItself_(resetsItself), isSignalled_(isSignalled) {}

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    bool resetsItself_;
    bool isSignalled_;
};

inline KernelObject* ObjectOf(HANDLE handle) {
    return static_cast<KernelObject*>(handle);
}

} // namespace platform
