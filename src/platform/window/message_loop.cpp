// Getting, sending and handing out messages.

#include "platform/display/control_socket.h"
#include "platform/display/display.h"
#include "platform/time.h"
#include "platform/time/timer_list.h"
#include "platform/window.h"
#include "platform/window/compositor.h"
#include "platform/window/input_queue.h"
#include "platform/window/message_queue.h"
#include "platform/window/session_events.h"
#include "platform/window/window_painting.h"
#include "platform/window/window_thread.h"

#include <algorithm>

using namespace platform;

namespace {

int handling = 0; // messages being handled, one inside the other
// Time and pointer place of the last message that was removed from a queue, for GetMessageTime and
// GetMessagePos.
DWORD lastTime = 0;
POINT lastPoint{};

// Counts in its constructor and destructor, so the count falls again however the handler is left.
// A copy would count down twice, hence none is allowed.
class HandlingScope {
public:
    HandlingScope() { handling++; }
    ~HandlingScope() { handling--; }
    HandlingScope(const HandlingScope&) = delete;
    HandlingScope& operator=(const HandlingScope&) = delete;
};

// Paint messages are made on the spot instead of being queued. There is nothing to remove, so the
// same window is named again for as long as NextToPaint returns it.
bool TakePaint(MSG& message, const MessageFilter& filter) {
    if (!filter.Takes(WM_PAINT)) return false;
    WindowNode* window = NextToPaint(filter.window);
    if (!window) return false;
    message = {window->handle, WM_PAINT, 0, 0, timeGetTime(), InputQueue::Get().Pointer()};
    return true;
}

bool TakeNext(MSG& message, const MessageFilter& filter, bool remove) {
    HandleSessionEvents();
    AnswerQuestions();
    // Handlers, and the functions that called them, may still hold pointers to destroyed windows
    // and read isDestroyed. The nodes therefore have to stay until no handler is running, also in
    // a message loop nested inside one.
    if (!handling) BuryRetiredNodes();
    // The order sets the priority: posted messages, input, quitting, painting, timers. Quitting
    // waits until no posted message or input fits the filter, but takes no notice of the filter
    // itself.
    return MessageQueue::Get().Take(message, filter, remove) ||
           InputQueue::Get().Take(message, filter, remove) ||
           MessageQueue::Get().TakeQuit(message, remove) || TakePaint(message, filter) ||
           TimerList::Get().Take(message, filter, remove);
}

// -1 means for ever.
int ShorterWait(int one, int other) {
    // A negative wait yields to the other one: -1 and 50 give 50, 30 and 50 give 30, and two
    // negative ones stay negative.
    return one < 0 ? other : other < 0 ? one : std::min(one, other);
}

void Remember(const MSG& message) {
    lastTime = message.time;
    lastPoint = message.pt;
}

} // namespace

BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    bool found = TakeNext(*message, {window, first, last}, remove & PM_REMOVE);
    if (found) {
        if (remove & PM_REMOVE) Remember(*message);
        PresentDamageInTime();
    } else {
        PresentDamage();
        // Only a search without any filter that finds nothing shows that the program is idle; a
        // filtered one may have passed over waiting messages.
        if (!window && !first && !last) ControlSocket::AnswerIdle();
    }
    return found;
}

BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last) {
    Display& display = Display::Get();
    // Sleeps until the nearer of the next timer and the control socket's next answer, then looks
    // again. Waking without a message is harmless, since the loop simply goes round once more.
    while (!PeekMessage(message, window, first, last, PM_REMOVE))
        display.Wait(ShorterWait(TimerList::Get().TimeToNext(), ControlSocket::TimeToAnswer()));
    return message->message != WM_QUIT;
}

LRESULT SendMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (handle == HWND_BROADCAST) {
        // Goes through a copy of the list, because handlers may create or destroy windows and so
        // change the original.
        for (WindowNode* window : std::vector(Desktop().children))
            if (!window->isDestroyed) SendMessage(window->handle, message, wParam, lParam);
        return 1;
    }
    WindowNode* window = CheckNode(handle);
    if (!window) return 0;
    HandlingScope scope;
    return window->procedure(handle, message, wParam, lParam);
}

BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    MessageQueue::Get().Post(window, message, wParam, lParam);
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    MessageQueue::Get().PostQuit(exitCode);
}

// Posts one message for each UTF-16 unit, so a character outside the basic plane arrives as two.
// Other key messages, such as WM_KEYUP, give TRUE without posting anything.
BOOL TranslateMessage(const MSG* message) {
    bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return isKey;
    UINT kind = message->message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR;
    for (WCHAR unit : InputQueue::Get().TextOf(*message))
        PostMessage(message->hwnd, kind, unit, message->lParam);
    return TRUE;
}

LRESULT DispatchMessage(const MSG* message) {
    // A timer message with an lParam belongs to a callback and bypasses the window procedure. The
    // scope counts it as a handler, so that nodes are kept during the call as in SendMessage.
    if (message->message == WM_TIMER && message->lParam) {
        HandlingScope scope;
        TimerList::Get().Call(*message);
        return 0;
    }
    return message->hwnd
               ? SendMessage(message->hwnd, message->message, message->wParam, message->lParam)
               : 0;
}

LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}

DWORD GetMessageTime() {
    return lastTime;
}
DWORD GetMessagePos() {
    // Each coordinate is cut to 16 bits, x in the low word. An x of -1 becomes 0xFFFF, so readers
    // must take the halves as signed.
    return MAKELONG(static_cast<WORD>(lastPoint.x), static_cast<WORD>(lastPoint.y));
}
