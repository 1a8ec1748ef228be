#pragma once

#include "gui/controls/up_down_control.h"

#include <climits>

// Lets a pair of arrows step the number in a field of its dialog.
class SpinHelper : public UpDownControlCallback {
public:
    struct Steps {
        int minimum = INT_MIN;
        int maximum = INT_MAX;
        int perUnit = 0; // steps that make up 1, for numbers with decimals; 0: whole numbers
        int (*getPerUnit)() = nullptr; // instead, where it depends on what the user has chosen
    };

    SpinHelper(EventWindow* dialog, int arrowsId, int fieldId, Steps steps);

    void UpDownDelta(int delta, int controlId) override;

private:
    EventWindow& dialog_;
    UpDownControl arrows_;
    int fieldId_;
    Steps steps_;
};
