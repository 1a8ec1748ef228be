#include "gui/controls/gui_static.h"

#include "platform/controls.h"
#include "platform/window.h"

GuiStatic::GuiStatic(EventWindow* parent, int id, const String& text, int x, int y, int width,
                     int height, int alignment)
    : GuiControlWindow(parent, id, NoWindowYet()) {
    const DWORD side = alignment == kRight ? SS_RIGHT : alignment == kCentre ? SS_CENTER : SS_LEFT;
    CreateControl(u"STATIC", text, WS_CHILD | WS_VISIBLE | WS_GROUP | side, x, y, width, height);
}
