/*
 * Finds out through a named event whether another copy runs, and hands that copy the command line.
 * CheckSingleCopy tries to open the event: if there is none, this copy creates it and is the
 * first. Otherwise the frame window of the first copy is looked for by class and title, and gets
 * the text as WM_COPYDATA. The event lives as long as a handle to it is open, so the caller must
 * keep the returned mark while the program runs and close it afterwards.
 */
#include "gui/application/single_copy.h"

#include "core/text/ansi_string.h"
#include "gui/application/gui_application.h"
#include "gui/window_classes.h"
#include "platform/base.h"
#include "platform/controls.h"
#include "platform/messages.h"
#include "platform/shell.h"
#include "platform/time.h"
#include "platform/window.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace {

// Used twice: for the time before the waiting note appears, and for the time the first copy has to
// take the command line.
constexpr DWORD kAnswerTime = 5000;    // milliseconds
constexpr DWORD kStartingTime = 30000; // until a copy that has just been started has its window

// The texts agree over the length of the shorter one.
bool PrefixEqual(std::string_view a, std::string_view b) {
    // A window title may go on after the program's name and still agree. An empty text agrees with
    // any other.
    const size_t length = std::min(a.size(), b.size());
    return a.substr(0, length) == b.substr(0, length);
}

// What a copy that waits shows: its resources are not loaded yet.
class WaitingNote {
public:
    WaitingNote() {
        constexpr int width = 420, height = 70;
        const int x = (GetSystemMetrics(SM_CXSCREEN) - width) / 2;
        const int y = (GetSystemMetrics(SM_CYSCREEN) - height) / 2;
        // STATIC is a class of the system, so the note needs no class of its own.
        window_ = CreateWindowEx(
            WS_EX_TOPMOST, u"STATIC",
            u"Vellomar is running already, but is busy. Waiting for it (Esc: no longer)...",
            WS_POPUP | WS_BORDER | SS_CENTER | SS_CENTERIMAGE, x, y, width, height, nullptr,
            nullptr, nullptr, nullptr);
        ShowWindow(window_, SW_SHOW);
        // The note needs the focus to receive the Escape key.
        SetFocus(window_);
        UpdateWindow(window_);
    }
    ~WaitingNote() { DestroyWindow(window_); }
    WaitingNote(const WaitingNote&) = delete;
    WaitingNote& operator=(const WaitingNote&) = delete;

    // False when the user doesn't want to wait any longer.
    bool Refresh() {
        MSG message;
        // Takes the messages of all windows of this thread, which keeps the note painted during
        // the wait.
        while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) return false;
            DispatchMessage(&message);
        }
        return true;
    }

private:
    HWND window_;
};

// Null when it does not answer. One that is starting itself, or has a lot to do, is waited for.
HWND FindFirstCopyWindow() {
    const AnsiString className(kFrameWindowClass, 0);
    const DWORD start = GetTickCount();
    HWND window = nullptr;
    std::optional<WaitingNote> note;
    // Looks at least once, and stops at the first window found, at Escape or after 30 seconds.
    do {
        window = FindWindowA(className.Chars(), nullptr);
        // The unsigned difference stays right when the tick count wraps: from 0xFFFFFF00 to
        // 0x00000100 it is 512 ms.
        if (!window && !note && GetTickCount() - start >= kAnswerTime) note.emplace();
        if (note && !note->Refresh()) return nullptr;
    } while (!window && GetTickCount() - start < kStartingTime);
    char title[256] = "";
    GetWindowTextA(window, title, sizeof title);
    const AnsiString name(GuiApplication::GetDisplayName(), 0);
    // The class name alone could belong to another program's window, so the title has to agree as
    // well.
    return window && PrefixEqual(title, name.Chars()) ? window : nullptr;
}

bool PassCommandLineToFirstCopy(const String& commandLine) {
    const HWND window = FindFirstCopyWindow();
    if (!window) return false;
    COPYDATASTRUCT data{};
    // In bytes and without a closing null: 10 units make 20 bytes. The receiver has to go by this
    // size.
    data.cbData = static_cast<DWORD>(commandLine.Length() * sizeof(WChar));
    data.lpData = const_cast<WChar*>(commandLine.Chars());
    DWORD_PTR answer = 0;
    // Answers 0 on failure or when the time is up, so a first copy that hangs can't block this one
    // for good. What the window answered is not looked at.
    if (!SendMessageTimeout(window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data), SMTO_BLOCK,
                            kAnswerTime, &answer))
        return false;
    BringWindowToTop(window);
    return true;
}

} // namespace

CopyCheck CheckSingleCopy(GuiApplication& application, const String& commandLine) {
    const String name = GuiApplication::GetApplicationName() + u"Event";
    const HANDLE ofFirstCopy = OpenEvent(0, FALSE, name.Chars());
    // Opening fails when no copy holds the event, so this one creates it and becomes the first.
    if (!ofFirstCopy) return {.mark = CreateEvent(nullptr, TRUE, TRUE, name.Chars())};
    const bool isHandedOver = PassCommandLineToFirstCopy(commandLine);
    // The opened handle serves as this copy's mark, so the event lives on even if the first copy
    // ends.
    if (!isHandedOver && application.RunWhenFirstCopyUnreachable()) return {.mark = ofFirstCopy};
    // This copy won't run, so it must not keep the event alive.
    CloseHandle(ofFirstCopy);
    return {.isHandedOver = isHandedOver};
}
