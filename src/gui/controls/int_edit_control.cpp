/*
 * Reads and writes a field's text as a number held within limits, or as a special text that stands
 * for -1.
 */
#include "gui/controls/int_edit_control.h"

#include <algorithm>

IntEditControl::IntEditControl(EventWindow* dialog, EditControlCallback* callback, int id,
                               int minimum, int maximum, const String& special)
    : EditControl(dialog, callback, id), minimum_(minimum), maximum_(maximum), special_(special) {}

int IntEditControl::GetValue() const {
    const String text = GetText();
    if (special_.IsNotEmpty() && text == special_) return -1;
    return std::clamp(text.ToInt(), minimum_, maximum_);
}

void IntEditControl::SetValue(int value) {
    // With a special text, any negative value means that text and skips the limits.
    const bool isSpecial = special_.IsNotEmpty() && value < 0;
    SetText(isSpecial ? special_ : String(std::clamp(value, minimum_, maximum_)));
}

int IntEditControl::StepDown(int step) {
    // With a minimum of 0 and no special text, 3 less 5 shows 0 but returns -2, so the caller can
    // see that the limit was passed.
    const int value = GetValue() - step;
    SetValue(value);
    return value;
}
