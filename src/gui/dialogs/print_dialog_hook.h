#pragma once

#include "platform/types.h"

// For PRINTDLG::lpfnPrintHook: the GuiDialog in lCustData handles the print dialog's own template.
intptr_t PrintDialogHook(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
