#pragma once

class GuiToolbar;

// Runs the commands of a toolbar. All answer whether they did something.
class ToolbarOwner {
public:
    // `isDropDown`: the arrow at the button's right end was clicked.
    virtual bool ToolbarCommand(GuiToolbar*, int /*command*/, bool /*isDropDown*/) { return false; }
    virtual bool ToolbarItemReleased(GuiToolbar*, int /*command*/) { return false; }
    virtual bool ToolbarItemPressed(GuiToolbar*, int /*command*/) { return false; }

protected:
    ~ToolbarOwner() = default;
};
