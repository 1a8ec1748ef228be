#pragma once

namespace platform {

// Takes what the display reports: input goes to the input queue, and so does a click on the native
// window's close button; a new size or a change of the desktop's focus is acted on at once.
void HandleSessionEvents();

} // namespace platform
