#pragma once

#include "platform/types.h"

// What the user's hands do at this moment.
bool IsCtrlDown();
bool IsAltDown();
bool IsShiftDown();
bool IsMouseButtonDown();

// The pointer cannot leave the rectangle of the screen until it is freed.
void ConfinePointer(const RECT& onScreen);
void FreePointer();

// Keys now go to a text field, or to the field of a combo box that is not dropped down.
bool IsTextBoxFocused();
