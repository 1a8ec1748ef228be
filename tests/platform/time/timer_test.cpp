/*
 * Checks that timers call their procedures through the message loop, that waiting for one takes
 * hardly any processor time, and that menus, message boxes and dragging let timers and posted
 * messages through. For the last, Tick and PostedTo count in globals while a second thread keeps
 * posting, and another timer ends each modal loop once MayEnd agrees. The final test covers
 * threads that start suspended.
 */
#include "platform/time.h"

#include "platform/dialogs.h"
#include "platform/display/control_commands.h"
#include "platform/menus.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <atomic>
#include <ctime>

namespace {

int ticks = 0;
void Tick(HWND, UINT, UINT_PTR, DWORD) {
    ticks++;
}

TEST(Timers, CallTheirProcedureWithoutAWindow) {
    ticks = 0;
    UINT_PTR id = SetTimer(nullptr, 0, 100, Tick);
    ASSERT_NE(id, 0u);
    Sleep(220); // however late, one message
    PumpMessages();
    // Two periods of 100 ms have passed, but WM_TIMER doesn't pile up in the queue, so one call is
    // due.
    EXPECT_EQ(ticks, 1);
    EXPECT_TRUE(KillTimer(nullptr, id));
    Sleep(120);
    PumpMessages();
    EXPECT_EQ(ticks, 1);
}

TEST(Timers, LetTheLoopSleepBetweenThem) {
    UINT_PTR id = SetTimer(nullptr, 0, 100, Tick);
    std::clock_t used = std::clock();
    DWORD start = timeGetTime();
    MSG message;
    GetMessage(&message, nullptr, 0, 0);
    EXPECT_EQ(message.message, WM_TIMER);
    EXPECT_GE(timeGetTime() - start, 95u);
    // std::clock measures processor time, not elapsed time: under 50 ms may be used in a wait of
    // about 100, which a polling loop would exceed.
    EXPECT_LT(std::clock() - used, CLOCKS_PER_SEC / 20);
    KillTimer(nullptr, id);
}

// ---- What goes on while a modal loop runs

int posts = 0;
HWND postTarget = nullptr;
// Written by the test and read by the posting thread, hence atomic.
std::atomic<bool> isPosting = false;

DWORD PostAway(void*) {
    while (isPosting) {
        PostMessage(postTarget, WM_APP, 0, 0);
        Sleep(2);
    }
    return 7;
}

struct PostedTo : TestWindow {
    bool Handle(UINT message, WPARAM, LPARAM, LRESULT&) override {
        if (message == WM_APP) posts++;
        return false;
    }
};

// A busy machine takes its time.
int rounds;
// Asked at each firing of the timer that ends the loop, every 120 ms. The 50th refusal, after
// about 6 seconds, ends it anyway, so a loop that holds back timers or posts fails the
// expectations instead of running on forever.
bool MayEnd() {
    constexpr int most = 50;
    return (ticks >= 5 && posts >= 10) || ++rounds >= most;
}

// Ends the modal loop after a while, as the user would.
void PressEscape(HWND, UINT, UINT_PTR id, DWORD) {
    if (!MayEnd()) return;
    // Killed before the command, so that this timer can't fire again into the next loop.
    KillTimer(nullptr, id);
    platform::RunCommand("key escape");
}
void LetGo(HWND, UINT, UINT_PTR id, DWORD) {
    if (!MayEnd()) return;
    KillTimer(nullptr, id);
    platform::RunCommand("release left");
}

TEST(ModalLoops, LetTimersAndPostsThrough) {
    PostedTo window;
    SetFocus(window);
    postTarget = window;
    isPosting = true;
    HANDLE thread = CreateThread(nullptr, 0, PostAway, nullptr, 0, nullptr);
    UINT_PTR timer = SetTimer(nullptr, 0, 10, Tick);
    auto expectLife = [&](const char* loop, auto run) {
        ticks = posts = rounds = 0;
        run();
        EXPECT_GE(ticks, 5) << loop;
        EXPECT_GE(posts, 10) << loop;
    };
    expectLife("menu", [&] {
        HMENU menu = CreatePopupMenu();
        AppendMenu(menu, MF_STRING, 5, u"One");
        // Must be set beforehand, since TrackPopupMenu returns only when the menu has closed.
        SetTimer(nullptr, 0, 120, PressEscape);
        TrackPopupMenu(menu, 0, 50, 50, 0, window, nullptr);
        DestroyMenu(menu);
    });
    expectLife("message box", [&] {
        SetTimer(nullptr, 0, 120, PressEscape);
        MessageBox(window, u"Text", u"Title", MB_OK);
    });
    expectLife("dragging", [&] {
        SetTimer(nullptr, 0, 120, LetGo);
        platform::RunCommand("move 50 50");
        platform::RunCommand("press left");
        // Returns only when the drag is over; the button is already down here, and its release by
        // LetGo ends the drag.
        SendMessage(window, WM_SYSCOMMAND, SC_MOVE, 0);
    });
    KillTimer(nullptr, timer);
    // Has to come before the wait, or PostAway would never return.
    isPosting = false;
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    DWORD code = 0;
    GetExitCodeThread(thread, &code);
    EXPECT_EQ(code, 7u);
    CloseHandle(thread);
    PumpMessages();
}

TEST(Threads, StartSuspendedAndReportThatTheyRun) {
    // Static, so that the lambda can reach it without a capture and still convert to a plain
    // function pointer.
    static std::atomic<bool> ran;
    ran = false;
    HANDLE thread = CreateThread(
        nullptr, 0, [](void*) -> DWORD { return ran = true; }, nullptr, CREATE_SUSPENDED, nullptr);
    DWORD code = 0;
    GetExitCodeThread(thread, &code);
    EXPECT_EQ(code, STILL_ACTIVE);
    EXPECT_EQ(WaitForSingleObject(thread, 10), WAIT_TIMEOUT);
    EXPECT_FALSE(ran);
    // The result is the suspend count before the call, so 1 means that the thread now runs.
    EXPECT_EQ(ResumeThread(thread), 1u);
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    EXPECT_TRUE(ran);
    CloseHandle(thread);
}

} // namespace
