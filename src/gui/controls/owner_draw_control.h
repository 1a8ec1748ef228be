#pragma once

#include "gui/controls/subclassed_control.h"

// A control whose look and whose left mouse button belong to the program: derived classes paint in
// OnPaint and hear the mouse in the usual handlers.
class OwnerDrawControl : public SubclassedControl {
public:
    enum Style { kPlain = 0, kUnderSiblings = 2 };

    OwnerDrawControl(EventWindow* dialog, int id);
    OwnerDrawControl(EventWindow* parent, int id, const String& text, int x, int y, int width,
                     int height, int style = kPlain);

    // Off, as at first: the control paints itself.
    virtual void SetDrawingEnabled(bool isOn) { isDrawingEnabled_ = isOn; }

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool isDrawingEnabled_ = false;
};
