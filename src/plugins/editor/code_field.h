#pragma once

#include "gui/controls/edit_control.h"

// A field of several lines for program text: all letters are equally wide, and the Tab key indents.
class CodeField : public EditControl {
public:
    CodeField(EventWindow* dialog, int id);

    String GetLines() const; // that end in line feeds alone

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
