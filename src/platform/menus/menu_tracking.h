#pragma once

#include "platform/types.h"

// Menus while they are open.
namespace platform {

struct WindowNode;

void TrackMenuBar(WindowNode& window, POINT press);       // a press on the bar
void TrackMenuBarByKey(WindowNode& window, WCHAR letter); // Alt (0), Alt + letter, Alt + blank
void TrackSystemMenu(WindowNode& window, POINT at);

// The place of the bar item that is open or selected in this window, -1 for none.
int OpenBarItem(HWND window);

// For scripts: the menu whose items can be chosen now, an open pop-up before the frame's bar.
HMENU ReachableMenu();
// Chooses an item as if it were clicked; false when it is missing or disabled.
bool ChooseMenuItem(UINT id);

} // namespace platform
