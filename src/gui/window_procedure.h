#pragma once

#include "platform/types.h"

// What the window procedures of the framework's classes have in common: the window's object handles
// the message. An exception that escapes it is shown, and the program goes on. Without a live
// object the answer is 0 and `callDefault` stays.
LRESULT HandleByObject(HWND window, UINT message, WPARAM wParam, LPARAM lParam, bool& callDefault);

// For a catch (...) block at the border to the platform: shows the exception that was caught,
// unless it only ended what was going on.
void ShowCaughtException();
