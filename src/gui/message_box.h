#pragma once

#include "core/utf16_string.h"
#include "platform/types.h"

// A message box with the application's own caption; answers the button (IDOK, IDYES ...).
int ShowMessageBox(HWND owner, const String& text, UINT kind);

// Lets core/errors.h show its messages in boxes.
void ShowErrorsInBoxes();
