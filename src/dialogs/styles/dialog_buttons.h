#pragma once

#include "core/resources/res_id.h"
#include "gui/gui_window.h"
#include "platform/dialogs.h"
#include "texts/gui.h"

// For dialogs whose changes are made at once: there is nothing to cancel, and OK becomes Close.
inline void LeaveOnlyClose(const GuiWindow& dialog) {
    GuiWindow ok(dialog, IDOK), cancel(dialog, IDCANCEL);
    const RECT place = cancel.GetRectInParent();
    cancel.Hide();
    ok.SetText(ResId(Texts::Close).GetString());
    ok.SetPositionInParent(place.left, place.top);
}
