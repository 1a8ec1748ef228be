#pragma once

#include "platform/messages.h"

#include <deque>
#include <mutex>

namespace platform {

// Which messages a caller asks for: those of a window and its children, or of all; a range of
// numbers, or all.
struct MessageFilter {
    HWND window = nullptr;
    UINT first = 0;
    UINT last = 0;
    bool Takes(UINT message) const {
        return (!first && !last) || (message >= first && message <= last);
    }
    bool TakesAny(UINT from, UINT to) const {
        return (!first && !last) || (to >= first && from <= last);
    }
    bool TakesWindow(HWND target) const;
};

// The posted messages. Any thread may post.
class MessageQueue {
public:
    static MessageQueue& Get();

    void Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void PostQuit(int exitCode);
    bool Take(MSG& message, const MessageFilter& filter, bool remove);
    bool TakeQuit(MSG& message, bool remove);
    void DropFor(HWND window);
    bool IsEmpty();

private:
    std::mutex mutex_;
    std::deque<MSG> messages_;
    bool isQuitting_ = false;
    int exitCode_ = 0;
};

} // namespace platform
