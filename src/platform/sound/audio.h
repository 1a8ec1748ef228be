#pragma once

namespace platform {

// Before a sound device is opened, on whichever thread. False when the machine has none. The system
// looks for new devices until as many stops have followed.
bool StartAudio();
void StopAudio();

// A machine without sound cards or sequencer is no reason to write to the terminal.
void MuteSoundLibrary();

} // namespace platform
