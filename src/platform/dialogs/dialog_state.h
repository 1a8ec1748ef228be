#pragma once

#include "platform/types.h"

#include <vector>

namespace platform {

struct DialogTemplate;

// What the dialog manager keeps with every dialog window.
struct DialogState {
    HFONT font = nullptr; // owned when the template names one
    bool ownsFont = false;
    SIZE units{6, 13};    // pixels: average width and height of the font's characters
    int defaultId = 0;    // of the button that Enter presses
    HWND focus = nullptr; // the control that had it when the dialog was last active

    bool isModal = false;
    HWND disabledOwner = nullptr;      // while the dialog runs
    std::vector<HWND> disabledWindows; // the owner and all others: tool windows work on it too
    bool hasEnded = false;
    intptr_t result = 0;

    // Null for a window that is no dialog.
    static DialogState* Of(HWND dialog);
};

// Makes the window and its controls and sends WM_INITDIALOG; shows nothing yet. Null on failure.
HWND BuildDialog(const DialogTemplate& plan, HINSTANCE module, HWND owner, DLGPROC procedure,
                 LPARAM parameter, bool isModal);
// Runs it until EndDialog, and answers that call's value.
intptr_t RunDialog(HWND dialog, HWND owner);

void FocusControl(HWND control); // as the Tab key does, with the whole text selected

} // namespace platform
