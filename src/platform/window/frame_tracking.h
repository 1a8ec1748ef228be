#pragma once

#include "platform/types.h"

// What the mouse does with the parts around a client area: each call follows it from a press to the
// release, while timers, posts and painting go on.
namespace platform {

struct WindowNode;

// `hitCode` says which side or corner is pulled; HTCAPTION moves the window.
void TrackMoveOrSize(WindowNode& window, int hitCode);
// Answers whether the button was let go over itself.
bool TrackCaptionButton(WindowNode& window, int hitCode);
void TrackScrollBar(WindowNode& window, bool vertical, POINT press);

} // namespace platform
