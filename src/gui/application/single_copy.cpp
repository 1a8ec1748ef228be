#include "gui/application/single_copy.h"

#include "core/ansi_string.h"
#include "gui/application/gui_application.h"
#include "gui/window_classes.h"
#include "platform/messages.h"
#include "platform/shell.h"
#include "platform/time.h"
#include "platform/window.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr DWORD kAnswerTime = 30000; // milliseconds
constexpr DWORD kTimeToFinishStarting = 7000;

enum class Delivery { Delivered, Failed, NobodyThere };

// The texts agree over the length of the shorter one.
bool PrefixEqual(std::string_view a, std::string_view b) {
    const size_t length = std::min(a.size(), b.size());
    return a.substr(0, length) == b.substr(0, length);
}

HWND FindFirstCopyWindow() {
    const AnsiString className(kFrameWindowClass, 0);
    const DWORD start = GetTickCount();
    HWND window = FindWindowA(className.Chars(), nullptr);
    if (!window) {
        while (!window && GetTickCount() - start < kAnswerTime)
            window = FindWindowA(className.Chars(), nullptr);
        if (!window) return nullptr;
        Sleep(kTimeToFinishStarting);
    }
    char title[256] = "";
    GetWindowTextA(window, title, sizeof title);
    const AnsiString name(GuiApplication::GetDisplayName(), 0);
    return PrefixEqual(title, name.Chars()) ? window : nullptr;
}

Delivery PassCommandLineToFirstCopy(const String& commandLine) {
    const HWND window = FindFirstCopyWindow();
    if (!window) return Delivery::NobodyThere;
    COPYDATASTRUCT data{};
    data.cbData = static_cast<DWORD>(commandLine.Length() * sizeof(WChar));
    data.lpData = const_cast<WChar*>(commandLine.Chars());
    DWORD_PTR answer = 0;
    if (!SendMessageTimeout(window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data), SMTO_BLOCK,
                            kAnswerTime, &answer))
        return Delivery::Failed;
    BringWindowToTop(window);
    return Delivery::Delivered;
}

} // namespace

HANDLE CheckSingleCopy(GuiApplication& application, const String& commandLine) {
    const String name = GuiApplication::GetApplicationName() + u"Event";
    const HANDLE ofFirstCopy = OpenEvent(0, FALSE, name.Chars());
    if (!ofFirstCopy) return CreateEvent(nullptr, TRUE, TRUE, name.Chars());
    if (PassCommandLineToFirstCopy(commandLine) == Delivery::Failed &&
        application.RunWhenFirstCopyUnreachable())
        return ofFirstCopy;
    CloseHandle(ofFirstCopy);
    return nullptr;
}
