#pragma once

#include "core/system/critical_section.h"

#include <cstdint>
#include <vector>

class String;

// Gets messages from other threads, on the user-interface thread.
class PostReceiver {
public:
    virtual ~PostReceiver() = default;
    virtual void OnPost(int code, void* data, intptr_t value) = 0;
};

// Carries small messages from any thread to objects of the user-interface thread. A receiver has to
// outlive the messages on their way to it, or call Forget.
class MessagePoster {
public:
    explicit MessagePoster(unsigned slotCount);
    ~MessagePoster();
    MessagePoster(const MessagePoster&) = delete;
    MessagePoster& operator=(const MessagePoster&) = delete;

    // When too many messages wait, this one is dropped. Always true.
    bool Post(PostReceiver* receiver, int code, void* data = nullptr, intptr_t value = 0);
    // Drops what is on its way to a receiver that goes.
    void Forget(const PostReceiver* receiver);

private:
    friend class PosterWindow;
    struct Slot {
        bool isBusy = false;
        PostReceiver* receiver = nullptr;
        int code = 0;
        void* data = nullptr;
        intptr_t value = 0;
    };
    void Deliver(size_t index);

    std::vector<Slot> slots_;
    CriticalSection lock_;
};

// The hidden window that all posters use. Made before the first message and gone after the last.
void CreatePosterWindow();
void DestroyPosterWindow();
