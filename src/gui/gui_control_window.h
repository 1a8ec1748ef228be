#pragma once

#include "gui/event_window.h"
#include "gui/tips/tool_tip_callback.h"

#include <memory>

class GuiFont;
class ToolTipControl;

// A control of a dialog or of another window.
class GuiControlWindow : public EventWindow, public ToolTipCallback {
public:
    enum class TextInput { No, Yes };

    // For the dialog's control with that id.
    GuiControlWindow(EventWindow* dialog, int id, TextInput textInput = TextInput::No);
    ~GuiControlWindow() override;

    EventWindow* GetDialog() const { return dialog_; }
    int GetControlId() const { return id_; }
    void SetControlId(int id);
    void SetParentWindow(const GuiWindow* parent);
    virtual void SetFont(const GuiFont& font);
    HFONT GetFont() const;

    // What is selected of its text; -1 in a control without a field.
    virtual void GetEditSelection(int& start, int& end) const;
    // The text that it would hold after that many presses of a key.
    String TextAfterKey(int key, int repeat) const;

    // Shows the control's text as its tip, or, when `isTracking`, what GetToolTipText answers for
    // the place under the pointer.
    void SetToolTip(bool isTracking);
    void RemoveToolTip();

    ManagedWindow* GetManagedWindow() override;
    bool AcceptsTextInput() const override { return textInput_ == TextInput::Yes; }
    String GetToolTipText(POINT client) override;
    GuiWindow* GetToolTipWindow() override { return this; }

protected:
    struct NoWindowYet {};
    // For controls that make their own window with CreateControl, in the font of their parent.
    GuiControlWindow(EventWindow* parent, int id, NoWindowYet, TextInput textInput = TextInput::No);
    bool CreateControl(const WChar* className, const String& text, DWORD style, int x, int y,
                       int width, int height, DWORD exStyle = 0);
    // Binds the object to a control's window and gives that its parent's font.
    void AttachControl(HWND control);

private:
    EventWindow* dialog_;
    int id_;
    TextInput textInput_;
    std::unique_ptr<ToolTipControl> toolTip_;
};
