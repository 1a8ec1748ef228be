/*
 * Remembers the cursor last set and passes it to the display only if it changed and the display is
 * open.
 */
#include "platform/display/display.h"
#include "platform/window.h"
#include "platform/window/cursor_object.h"

namespace {

HCURSOR shownCursor = nullptr;

} // namespace

HCURSOR SetCursor(HCURSOR cursor) {
    HCURSOR old = shownCursor;
    shownCursor = cursor;
    if (cursor != old && platform::Display::IsOpen()) platform::Display::Get().SetCursor(cursor);
    return old;
}

HCURSOR GetCursor() {
    return shownCursor;
}
