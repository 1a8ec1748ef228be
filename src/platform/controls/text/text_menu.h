#pragma once

#include "platform/types.h"

namespace platform {

struct TextMenuState {
    bool canUndo;
    bool hasSelection;
    bool canChange;
    int length;
};

// The menu behind the right button in a field; sends the field what was chosen.
void ShowTextMenu(HWND field, POINT onScreen, const TextMenuState& state);

} // namespace platform
