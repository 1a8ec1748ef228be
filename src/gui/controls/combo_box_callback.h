#pragma once

class GuiComboBox;

class ComboBoxCallback {
public:
    virtual void OnComboClosedUp(GuiComboBox*) {}
    virtual void OnComboSelectionChanged(GuiComboBox*) {}
    virtual void OnComboGotFocus(GuiComboBox*) {}
    virtual void OnComboLostFocus(GuiComboBox*) {}
    virtual void OnComboEnter(GuiComboBox*) {}       // the key, in its field
    virtual void OnComboCustomEvent(GuiComboBox*) {} // only special combo boxes send it
    virtual void OnComboDroppedDown(GuiComboBox*) {}

protected:
    ~ComboBoxCallback() = default;
};
