#pragma once

#include "platform/types.h"

// The window around a strip of toolbar items.
class EmbeddedToolbarOwner {
public:
    virtual ~EmbeddedToolbarOwner() = default;

    virtual void InvalidateItemRect(const RECT& rectangle, bool erase) = 0;
    virtual void InvalidateAll() = 0;
    virtual void CaptureMouse() = 0;
    virtual void ReleaseMouse() = 0;
    virtual bool IsPointOverControl(POINT client) = 0; // no other window covers it there
    virtual bool ItemCommand(int command, bool isDropDown) = 0;
    virtual bool ItemReleased(int command) = 0;
    virtual bool ItemPressed(int command) = 0;
    virtual void SetBarHeight(int height) = 0;

    // How it looks, in pixels.
    virtual int ControlSpacing() = 0; // after each control
    virtual bool DrawsBorderLines() = 0;
    virtual int TopBorder() = 0;
    virtual int LeftBorder() = 0;
    virtual int ExtraHeightA() = 0; // both are added to every height that is set
    virtual int ExtraHeightB() = 0;
};
