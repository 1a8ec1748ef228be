#include "gui/monitors.h"

#include "core/system/system_version.h"
#include "gui/gui_window.h"
#include "platform/window.h"

namespace {

RECT WorkAreaAround(const GuiWindow* reference) {
    MONITORINFO info{};
    info.cbSize = sizeof info;
    if (reference &&
        GetMonitorInfoA(MonitorFromWindow(reference->GetHandle(), MONITOR_DEFAULTTONEAREST), &info))
        return info.rcWork;
    RECT desktop{};
    GetWindowRect(GetDesktopWindow(), &desktop);
    return desktop;
}

} // namespace

bool HasMultipleMonitorSupport() {
    return GetWindowsVersion() >= 410;
}

bool IsWindowOnAnyMonitor(const GuiWindow& window) {
    return MonitorFromWindow(window.GetHandle(), MONITOR_DEFAULTTONULL) != nullptr;
}

bool AreWindowsOnSameMonitor(const GuiWindow& window, const GuiWindow& other) {
    return MonitorFromWindow(window.GetHandle(), MONITOR_DEFAULTTOPRIMARY) ==
           MonitorFromWindow(other.GetHandle(), MONITOR_DEFAULTTOPRIMARY);
}

bool CentreWindowOnMonitor(const GuiWindow& window, const GuiWindow* reference) {
    if (!window.IsLiveWindow()) return false;
    const RECT area = WorkAreaAround(reference);
    const int x = area.left + (area.right - area.left - window.GetWidth()) / 2;
    const int y = area.top + (area.bottom - area.top - window.GetHeight()) / 2;
    SetWindowPos(window.GetHandle(), HWND_TOP, x, y, 0, 0, SWP_NOSIZE);
    return true;
}
