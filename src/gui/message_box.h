#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

// A message box with the application's own caption; answers the button (IDOK, IDYES ...).
int ShowMessageBox(HWND owner, const String& text, UINT kind);

// Lets core/logging/errors.h show its messages in boxes.
void ShowErrorsInBoxes();
