// Events with names, and windows of the program that made one. A window there is stood for by a
// hidden one here, which passes on what it is told.

#include "platform/base.h"
#include "platform/base/native_text.h"
#include "platform/shell.h"
#include "platform/shell/copy_link.h"
#include "platform/time.h"
#include "platform/time/kernel_object.h"
#include "platform/window.h"
#include "platform/window/window_class.h"
#include "platform/window/window_thread.h"
#include "platform/window/window_tree.h"

#include <cerrno>
#include <cstring>
#include <utility>

using namespace platform;

namespace {

// Owns the link of a named event: the name stays taken as long as the event lives, and Close gives
// up both. Events without a name, and those from OpenEvent, have no link.
class EventObject : public KernelObject {
public:
    EventObject(bool manualReset, bool isSignalled, std::unique_ptr<CopyLink> link)
        : KernelObject(!manualReset, isSignalled), link_(std::move(link)) {}
    void Close() override { delete this; }

private:
    std::unique_ptr<CopyLink> link_;
};

// ---- The side that is asked

enum class Request : char { Find = 'F', CopyData = 'C', Raise = 'R' };

// Follows the letter of each request except Find. `window` is a handle of the program that is
// asked and means nothing in the one that asks. Both sides copy these bytes as they are, so the
// layout must be the same in both.
struct RemoteData { // in front of the bytes of a WM_COPYDATA
    uint64_t window;
    uint64_t number;
};

// A class that is not registered finds nothing.
WindowNode* FindTopLevel(const std::u16string& className) {
    WindowClass* wanted = WindowClass::Find(className.c_str());
    for (WindowNode* window : Desktop().children)
        if (wanted && window->windowClass == wanted) return window;
    return nullptr;
}

// The answer is 8 bytes of handle with the title behind them; an empty one means that there is no
// such window. FindInOtherCopy takes it apart again.
std::string AnswerFind(const std::string& className) {
    WindowNode* window = FindTopLevel(FromNative(className));
    if (!window) return {};
    uint64_t handle = reinterpret_cast<uintptr_t>(window->handle);
    return std::string(reinterpret_cast<char*>(&handle), sizeof(handle)) + ToNative(window->text);
}

// A question is a letter, then a class name for Find, or a RemoteData and the data for the others:
// 5 bytes of WM_COPYDATA make 1 + 16 + 5 = 22. Whatever cannot be done gets an empty answer, which
// AskAbout takes as a failure.
std::string AnswerOnWindowThread(const std::string& question) {
    if (question.empty()) return {};
    auto request = static_cast<Request>(question[0]);
    std::string rest = question.substr(1);
    if (request == Request::Find) return AnswerFind(rest);
    RemoteData header{};
    if (rest.size() < sizeof(header)) return {};
    std::memcpy(&header, rest.data(), sizeof(header));
    auto window = reinterpret_cast<HWND>(static_cast<uintptr_t>(header.window));
    // The handle was found in an earlier question, and its window may have gone since.
    if (!IsWindow(window)) return {};
    // Only whether the answer is empty counts, not the character in it.
    if (request == Request::Raise) return SetForegroundWindow(window) ? "1" : "";
    rest.erase(0, sizeof(header));
    COPYDATASTRUCT data{static_cast<UINT_PTR>(header.number), static_cast<DWORD>(rest.size()),
                        rest.data()};
    // The data points into `rest`, which goes at the return: a receiver must copy what it wants to
    // keep.
    LRESULT result = SendMessage(window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
    return std::string(reinterpret_cast<char*>(&result), sizeof(result));
}

// CopyLink calls this on its own thread, while windows are to be touched on theirs, so the work is
// handed over and its answer waited for.
std::string AnswerOtherCopy(const std::string& question) {
    return AskWindowThread(AnswerOnWindowThread, question);
}

// ---- The side that asks

std::u16string& OtherName() { // of the event that was opened
    static auto* name = new std::u16string;
    return *name;
}

unsigned patience = 5000; // for an answer, in milliseconds

bool AskAbout(HWND standIn, Request request, uint64_t number, const void* bytes, size_t size,
              std::string& answer) {
    RemoteData header{static_cast<uint64_t>(GetWindowLong(standIn, 0)), number};
    std::string question(1, static_cast<char>(request));
    question.append(reinterpret_cast<char*>(&header), sizeof(header));
    if (size) question.append(static_cast<const char*>(bytes), size);
    return CopyLink::Ask(OtherName(), question, answer, patience) && !answer.empty();
}

// Lets SendMessageTimeout tell a window that answered 0 from one that did not answer, as both give
// the result 0.
bool hasAnswered = false; // the last message to the other copy

// Passes on WM_COPYDATA and changes of the stacking order; everything else, such as reading the
// title, is settled here. A refusal comes back empty, so only an answer of exactly the size of an
// LRESULT counts.
LRESULT StandInProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    std::string answer;
    if (message == WM_COPYDATA) {
        auto* data = reinterpret_cast<COPYDATASTRUCT*>(lParam);
        hasAnswered =
            AskAbout(window, Request::CopyData, data->dwData, data->lpData, data->cbData, answer) &&
            answer.size() == sizeof(LRESULT);
        LRESULT result = 0;
        if (hasAnswered) std::memcpy(&result, answer.data(), sizeof(result));
        return result;
    }
    if (message == WM_WINDOWPOSCHANGING &&
        !(reinterpret_cast<WINDOWPOS*>(lParam)->flags & SWP_NOZORDER))
        AskAbout(window, Request::Raise, 0, nullptr, 0, answer);
    return DefWindowProc(window, message, wParam, lParam);
}

constexpr WCHAR kStandIn[] = u"OtherCopyWindow";

HWND FindInOtherCopy(const char* className) {
    constexpr unsigned kLookTime = 1000; // who looks again and again has something to do meanwhile
    std::string answer;
    std::string question(1, static_cast<char>(Request::Find));
    // Ask can fail without setting errno, for instance when the other end closes, and an old
    // EAGAIN would then pass for a timeout.
    errno = 0;
    if (OtherName().empty() ||
        !CopyLink::Ask(OtherName(), question + className, answer, kLookTime)) {
        SetLastError(errno == EAGAIN ? WAIT_TIMEOUT : ERROR_FILE_NOT_FOUND);
        return nullptr;
    }
    SetLastError(ERROR_FILE_NOT_FOUND); // unless it answers with a window
    uint64_t handle = 0;
    if (answer.size() < sizeof(handle)) return nullptr;
    std::memcpy(&handle, answer.data(), sizeof(handle));
    // The room for one LONG_PTR takes the remote handle, which is stored right after the window is
    // made. Messages sent during creation still find no handle there.
    WindowClass::RegisterSystem(kStandIn, 0, StandInProcedure, sizeof(LONG_PTR));
    HWND standIn = CreateWindowEx(0, kStandIn, FromNative(answer.substr(sizeof(handle))).c_str(),
                                  WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    SetWindowLong(standIn, 0, static_cast<LONG_PTR>(handle));
    return standIn;
}

} // namespace

// Taking the name comes first. If that fails and another copy holds it, the caller gets an event
// all the same, with ERROR_ALREADY_EXISTS as the sign that it is not the first.
HANDLE CreateEvent(void*, BOOL manualReset, BOOL signalled, const WCHAR* name) {
    std::unique_ptr<CopyLink> link;
    if (name) link = CopyLink::Open(name, AnswerOtherCopy);
    // Without a place for the link, the event is there for this program alone.
    if (name && !link) {
        if (HANDLE existing = OpenEvent(0, FALSE, name)) {
            SetLastError(ERROR_ALREADY_EXISTS);
            return existing;
        }
    }
    KernelObject* event = new EventObject(manualReset, signalled, std::move(link));
    return event;
}

HANDLE OpenEvent(DWORD, BOOL, const WCHAR* name) {
    if (!name || !CopyLink::IsOpen(name)) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return nullptr;
    }
    // FindWindowA reaches the other copy only after this; with an empty name FindInOtherCopy gives
    // up without asking.
    OtherName() = name;
    // This event is signalled from the start and has a state of its own: setting or resetting it
    // does not reach the copy that made the name.
    KernelObject* event = new EventObject(true, true, nullptr);
    return event;
}

BOOL SetEvent(HANDLE event) {
    if (event) ObjectOf(event)->Signal();
    return event != nullptr;
}

BOOL ResetEvent(HANDLE event) {
    if (event) ObjectOf(event)->Reset();
    return event != nullptr;
}

HWND FindWindowA(const char* className, const char* title) {
    if (!className) return nullptr;
    auto hasTitle = [title](HWND window) {
        char text[256];
        return !title || (GetWindowTextA(window, text, sizeof(text)), !std::strcmp(text, title));
    };
    WindowNode* own = FindTopLevel(FromNative(className));
    HWND found = own ? own->handle : FindInOtherCopy(className);
    if (found && hasTitle(found)) return found;
    constexpr DWORD kRest = 10;
    Sleep(kRest);
    return nullptr;
}

LRESULT SendMessageTimeout(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT,
                           UINT milliseconds, DWORD_PTR* result) {
    if (!IsWindow(window)) return 0;
    hasAnswered = true;
    unsigned usual = std::exchange(patience, milliseconds);
    LRESULT answer = SendMessage(window, message, wParam, lParam);
    patience = usual;
    if (result) *result = static_cast<DWORD_PTR>(answer);
    return hasAnswered;
}
