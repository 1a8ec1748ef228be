#pragma once

#include "gui/controls/edit_control.h"

// A field for a number within limits. A special text can stand for "none", which is -1.
class IntEditControl : public EditControl {
public:
    IntEditControl(EventWindow* dialog, EditControlCallback* callback, int id, int minimum,
                   int maximum, const String& special = String());

    int GetValue() const;
    void SetValue(int value);
    int StepDown(int step); // the number before the limits

private:
    int minimum_;
    int maximum_;
    String special_; // empty: there is none
};
