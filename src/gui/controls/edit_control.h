#pragma once

#include "gui/controls/subclassed_control.h"

class EditControl;

class EditControlCallback {
public:
    virtual void EditLostFocus(EditControl*) {}
    virtual void EditGotFocus(EditControl*) {}
    virtual void EditChanged(EditControl*) {}

protected:
    ~EditControlCallback() = default;
};

// A text field of one or more lines.
class EditControl : public SubclassedControl {
public:
    enum class Look { Left, Right, Centre, Framed };

    // With a callback, its notifications no longer reach the dialog.
    EditControl(EventWindow* dialog, EditControlCallback* callback, int id,
                TextInput textInput = TextInput::No);
    EditControl(EventWindow* parent, EditControlCallback* callback, int id, int x, int y, int width,
                int height, const String& text, Look look);

    void AlignLeft();
    void AlignRight();
    void AlignCentre();
    void SetTabStops(int characters);

    void GetEditSelection(int& start, int& end) const override;
    // `now` false: once the messages that wait are through.
    void SetSelection(int start, int end, bool now = true);
    void SelectAll() { SetSelection(0, -1); }
    void SelectNone() { SetSelection(-1, -1); }
    void SelectLine(int line, bool now = true);
    String GetSelectedText() const;
    void ReplaceSelection(const String& text); // the user can undo it
    void InsertAtCaret(const String& text);

    bool OnParentCommand(int code) override;

private:
    void SetAlignment(DWORD alignment);

    EditControlCallback* callback_;
};
