#pragma once

#include "playback/libraries/vellomar_sounds_playback_manager.h"
#include "sounds/midi_device_type.h"

// Plays scores with the TVQ library: keys and programs choose the articulation, and percussion has
// drums of its own.
class TVQPlaybackManager : public VellomarSoundsPlaybackManager {
public:
    TVQPlaybackManager();
    SoundLibrary GetLibraryKind() const override { return SoundLibrary::TVQ; }
};
