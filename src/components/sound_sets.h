#pragma once

// Reads the sound sets of the user and of the editor. One that is damaged is logged and left out;
// there is always one that serves any device.
void LoadSoundSets();
