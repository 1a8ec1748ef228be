#pragma once

#include "gui/gui_window.h"
#include "platform/dialogs.h"

// For dialogs whose changes are made at once: there is nothing to cancel, and OK takes the place.
inline void LeaveOnlyOk(const GuiWindow& dialog) {
    GuiWindow ok(dialog, IDOK), cancel(dialog, IDCANCEL);
    const RECT place = cancel.GetRectInParent();
    cancel.Hide();
    ok.SetPositionInParent(place.left, place.top);
}
