#pragma once

namespace platform {

// Takes what the display reports: input goes to the input queue; a new size, a close, a change of
// the desktop's focus is acted on at once.
void HandleSessionEvents();

// As the close button of the native window: WM_CLOSE to the frame, or to what runs without one.
void CloseProgram();

} // namespace platform
