/*
 * Tests timers and posted messages at their awkward moments: a timer deleted while it calls its
 * listeners, a full queue, and a receiver forgotten before delivery. Callbacks arrive through the
 * thread's message queue, so the tests pump messages themselves until a condition holds.
 */
#include "gui/application/gui_framework.h"
#include "gui/application/gui_timer.h"
#include "gui/application/message_poster.h"
#include "platform/time.h"
#include "platform/window.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace {

void HandleMessagesFor(int milliseconds) {
    const DWORD start = PreciseTime();
    MSG message;
    // The subtraction is unsigned, so it stays right when the clock wraps round to 0.
    while (PreciseTime() - start < static_cast<DWORD>(milliseconds)) {
        if (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
        else
            SleepMs(1);
    }
}

// Other programs may keep this one waiting; a while longer shows that nothing comes twice.
template <typename Condition>
void HandleMessagesUntil(Condition isDone) {
    // Gives up after about 1000 times 10 ms, so a missing call fails the test instead of hanging
    // it.
    for (int i = 0; i < 1000 && !isDone(); ++i)
        HandleMessagesFor(10);
    HandleMessagesFor(20);
}

struct Listener : TimerCallback {
    int calls = 0;
    bool deletes = false;
    void OnTimer(GuiTimer* timer) override {
        ++calls;
        if (deletes) {
            GuiTimer::Delete(timer);
            // Deleting twice in one round must do no harm, and the second listener must still get
            // its call.
            GuiTimer::Delete(timer);
        }
    }
};

struct Receiver : PostReceiver {
    std::vector<intptr_t> values;
    MessagePoster* postsBackTo = nullptr;
    void OnPost(int, void*, intptr_t value) override {
        values.push_back(value);
        // Cleared before posting, so the answer goes out once.
        if (MessagePoster* const poster = std::exchange(postsBackTo, nullptr))
            poster->Post(this, 0, nullptr, -1);
    }
};

} // namespace

TEST(GuiTimer, CallsEveryListenerOfTheRoundInWhichItIsDeleted) {
    Listener first, second;
    first.deletes = true;
    auto* const timer = new GuiTimer(5);
    timer->AddListener(&first);
    timer->AddListener(&second);
    HandleMessagesUntil([&] { return second.calls > 0; });
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(second.calls, 1);
}

TEST(MessagePoster, DeliversEveryMessageOfOtherThreadsOnce) {
    StartGuiFramework();
    MessagePoster poster(1000);
    Receiver receiver, gone;
    std::thread sender([&] {
        for (int i = 0; i < 1001; ++i) // one more than there is room for
            poster.Post(&receiver, 0, nullptr, i);
    });
    // Nothing is delivered until the sender is done, so the queue really fills up. Values 0 to 999
    // fit and 1000 is dropped; the -1 posted during delivery finds room again and comes last.
    sender.join();
    receiver.postsBackTo = &poster;
    HandleMessagesUntil([&] { return receiver.values.size() > 1000; });
    ASSERT_EQ(receiver.values.size(), 1001u);
    EXPECT_EQ(receiver.values[999], 999);
    EXPECT_EQ(receiver.values[1000], -1);

    poster.Post(&gone, 0);
    poster.Forget(&gone);
    HandleMessagesFor(10);
    EXPECT_TRUE(gone.values.empty());
}
