/*
 * Tells a listener of events in a list box; a handler that is not overridden does nothing.
 */
#pragma once

class GuiListBox;

class ListBoxCallback {
public:
    virtual void OnListSelectionChanged(GuiListBox*) {}
    virtual void OnListGotFocus(GuiListBox*) {}
    virtual void OnListLostFocus(GuiListBox*) {}
    virtual void OnListDoubleClicked(GuiListBox*) {}

protected:
    ~ListBoxCallback() = default;
};
