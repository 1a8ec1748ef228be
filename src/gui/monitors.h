#pragma once

class GuiWindow;

// Where windows lie on the monitors of the desktop.
bool HasMultipleMonitorSupport();
bool IsWindowOnAnyMonitor(const GuiWindow& window);
bool AreWindowsOnSameMonitor(const GuiWindow& window, const GuiWindow& other);
// On the monitor of the reference window, or else of the desktop. False when it has no window.
bool CentreWindowOnMonitor(const GuiWindow& window, const GuiWindow* reference);
