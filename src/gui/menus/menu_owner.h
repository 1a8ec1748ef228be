#pragma once

#include "platform/types.h"

class GuiMenu;

// Runs the commands of a menu. Both answer whether they handled it.
class MenuOwner {
public:
    virtual bool MenuCommand(GuiMenu*, int /*command*/) { return false; }
    // A pop-up is about to open, and may still be changed.
    virtual bool InitMenuPopup(GuiMenu*, HMENU) { return false; }

protected:
    ~MenuOwner() = default;
};
