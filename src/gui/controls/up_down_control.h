#pragma once

#include "gui/controls/subclassed_control.h"

class UpDownControl;

class UpDownControlCallback {
public:
    // An arrow was pressed: the upper one gives -1, or more while it is held.
    virtual void UpDownDelta(int /*delta*/, int /*controlId*/) {}
    virtual void UpDownButtonDown(int /*controlId*/) {}
    virtual void UpDownButtonUp(int /*controlId*/) {}
    virtual void UpDownFocusLost(UpDownControl*, HWND /*next*/) {}

protected:
    ~UpDownControlCallback() = default;
};

// The pair of small arrows beside a number.
class UpDownControl : public SubclassedControl {
public:
    UpDownControl(EventWindow* dialog, int id);
    UpDownControl(EventWindow* parent, int id, int x, int y, int width, int height);

    void SetListener(UpDownControlCallback* listener) { listener_ = listener; }
    LRESULT OnNotify(int id, NMHDR* notification) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    UpDownControlCallback* listener_ = nullptr;
};
