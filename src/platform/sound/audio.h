#pragma once

namespace platform {

// Before a sound device is opened, on whichever thread. False when the machine has none.
bool StartAudio();

// A machine without sound cards or sequencer is no reason to write to the terminal.
void MuteSoundLibrary();

} // namespace platform
