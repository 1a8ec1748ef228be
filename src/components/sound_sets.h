#pragma once

#include "core/text/utf16_string.h"

#include <memory>

class MIDIDeviceType;
class VellomarComponentManager;

// Reads the sound sets of the user and of the editor. One that is damaged is logged and left out;
// there is always one that serves any device. False when only that one is left.
bool LoadSoundSets();

// Null for a damaged one, which is logged.
std::unique_ptr<MIDIDeviceType> ReadSoundSet(const VellomarComponentManager& sets,
                                             const String& component);
