#pragma once

#include "platform/types.h"

// When the desktop's display goes, nobody can be asked any more: `hook` is called, and the program
// ends as soon as it returns.
void SetDisplayLostHook(void (*hook)());

// What the main window can fill of the desktop's first screen, and whether it can be reached at
// `place` on any screen. Both count as its placement does, in steps of the desktop, of which dense
// screens may have more than one for each unit inside the window.
RECT GetDesktopArea();
double GetDesktopStepsPerUnit();
bool IsOnDesktop(const RECT& place);
