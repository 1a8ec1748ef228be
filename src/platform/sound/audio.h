#pragma once

namespace platform {

// Before a sound device is opened, on whichever thread. False when the machine has none. The system
// looks for new devices until as many stops have followed.
bool StartAudio();
void StopAudio();
// For a sound that ends by itself: its device, and one StartAudio, go when the system is started
// anew, or the next sound comes. A system that stays open never hears of a sound server that was
// started later.
void LeaveOpenUntilSilent(unsigned device);
void CloseLastSound();

// False when nobody can hear anything: there is no sound device. Programs without a native window
// have no listeners.
bool CanBeHeard();

// A machine without sound cards or sequencer is no reason to write to the terminal.
void MuteSoundLibrary();

} // namespace platform
